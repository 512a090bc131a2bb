let isAccelerated: boolean | undefined;

/** False where the processor paints the window, as in most virtual machines and remote desktops. */
export function hasGraphicsCard(): boolean {
  isAccelerated ??= probe();
  return isAccelerated;
}

function probe(): boolean {
  const canvas = document.createElement('canvas');
  const context = canvas.getContext('webgl', { failIfMajorPerformanceCaveat: true });
  context?.getExtension('WEBGL_lose_context')?.loseContext();
  return context !== null;
}
