/** Whether the page runs on an Apple system. */
export function isMac(): boolean {
  return /mac|iphone|ipad|ipod/i.test(navigator.platform);
}
