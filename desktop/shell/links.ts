import { shell, type WebContents } from 'electron';
import { messageOf } from '#model/errors';
import { log } from './log';

const externalSchemes = new Set(['http:', 'https:', 'mailto:', 'ftp:']);
const macPrivacySettings =
  /^x-apple\.systempreferences:com\.apple\.(preference\.security|settings\.PrivacySecurity\.extension)(\?|$)/;

/** Whether a URL is safe to pass to the OS: no files, executables or other apps' schemes. */
export function isSafeExternalUrl(address: string): boolean {
  const url = URL.parse(address);
  return !!url && (externalSchemes.has(url.protocol) || macPrivacySettings.test(address));
}

/** Opens a URL in the default browser or mail client. */
export async function openExternalUrl(address: string): Promise<void> {
  if (!address) return;
  if (!isSafeExternalUrl(address)) return log(`Refused to open ${URL.parse(address)?.protocol}`);
  try {
    await shell.openExternal(address);
  } catch (error) {
    log(`Could not open an address outside: ${messageOf(error)}`);
  }
}

/** Whether two URLs refer to the same page, ignoring query and fragment. */
export function samePage(one: string, other: string): boolean {
  const bare = (address: string) =>
    address.startsWith('data:') ? address : address.split(/[?#]/, 1)[0];
  return bare(one) === bare(other);
}

/**
 * Blocks every navigation of a window's page, even to itself: loading it again would drop unsaved edits. Safe
 * URLs open externally.
 */
export function restrictNavigation(contents: WebContents): void {
  contents.on('will-navigate', (event) => {
    event.preventDefault();
    void openExternalUrl(event.url);
  });
  contents.setWindowOpenHandler(({ url }) => {
    void openExternalUrl(url);
    return { action: 'deny' };
  });
}
