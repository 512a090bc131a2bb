/** The bridge members that carry videos, for tests that answer for the media jobs themselves. A file's id is its name. */
export const mediaFolder = {
  openMediaFolder: () => new Promise<void>(() => undefined),
  createMediaFile: async (_folderId: string, name: string) => name,
  writeToMediaFile: async () => undefined,
  cancelRequest: () => undefined,
};
