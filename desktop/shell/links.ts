import { shell, type WebContents } from 'electron';
import { log, messageOf } from './log';

const outsideSchemes = new Set(['http:', 'https:', 'mailto:', 'ftp:']);
const macPrivacySettings =
  /^x-apple\.systempreferences:com\.apple\.(preference\.security|settings\.PrivacySecurity\.extension)(\?|$)/;

/** Whether the system may be asked to open an address: no file, no program, no scheme of another one. */
export function mayOpenOutside(address: string): boolean {
  const url = URL.parse(address);
  return !!url && (outsideSchemes.has(url.protocol) || macPrivacySettings.test(address));
}

/** Hands an address to the system, which opens it in the browser or the mail program. */
export async function openOutside(address: string): Promise<void> {
  if (!address) return;
  if (!mayOpenOutside(address)) return log(`Refused to open ${URL.parse(address)?.protocol}`);
  try {
    await shell.openExternal(address);
  } catch (error) {
    log(`Could not open an address outside: ${messageOf(error)}`);
  }
}

/** Whether two addresses name the same page, whatever its query and fragment. */
export function samePage(one: string, other: string): boolean {
  const bare = (address: string) =>
    address.startsWith('data:') ? address : address.split(/[?#]/, 1)[0];
  return bare(one) === bare(other);
}

/** Keeps a window on its page. What else is clicked or dropped goes to the system, or nowhere. */
export function keepOnPage(contents: WebContents, address: string): void {
  contents.on('will-navigate', (event) => {
    if (samePage(event.url, address)) return;
    event.preventDefault();
    void openOutside(event.url);
  });
  contents.setWindowOpenHandler(({ url }) => {
    void openOutside(url);
    return { action: 'deny' };
  });
}
