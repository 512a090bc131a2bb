import { serviceProviderAt, type SsoResult, START_PATH } from '#model/account/single-sign-on';
import { openExternalUrl } from '../../shell/links';
import { SsoWindow } from './window';

/** The embedded cloud's sign-in: its page redirects a visible window to the provider, which posts back. */
export function signInThroughRedirect(origin: string, providerId: string): Promise<SsoResult> {
  const signIn = new SsoWindow(origin, { show: true });
  const { window } = signIn;
  window.webContents.setWindowOpenHandler(({ url }) => {
    void openExternalUrl(url);
    return { action: 'deny' };
  });
  window.webContents.on('will-navigate', ({ url }) => {
    // That page has nothing to show, and its title is the token.
    if (url === serviceProviderAt(origin).callbackUrl) window.hide();
  });
  signIn.load(`${START_PATH}?${new URLSearchParams({ providerId }).toString()}`);
  return signIn.result;
}
