/** Only macOS prompts the user for these. */
export const systemPreferences = {
  getMediaAccessStatus: (_type: 'microphone' | 'camera' | 'screen') => 'granted' as const,
  askForMediaAccess: async (_type: 'microphone' | 'camera') => true,
};
