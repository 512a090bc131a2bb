import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { PageConfiguration } from '#bridge/configuration';
import { ERROR_PREFIX, type SsoResult, SUCCESS_PREFIX } from '#model/account/single-sign-on';
import { messageOf } from '#model/errors';
import { programFolder } from '../../shell/folders';
import { log } from '../../shell/log';
import { SsoWindow } from './window';

type Project = PageConfiguration['cloud'];

export const ORGANIZATION_HOST = 'login.microsoftonline.com';

/** The SDK's builds for plain pages, in the order in which they must run. */
const SDK_FILES = ['firebase-app-compat.js', 'firebase-auth-compat.js'];

/**
 * A real project's sign-in. The SDK needs the origin of the auth domain, so it runs in a hidden window on that
 * domain's root page, and shows the provider in a pop-up.
 */
export function signInThroughPopup(
  origin: string,
  project: Project,
  providerId: string,
): Promise<SsoResult> {
  const signIn = new SsoWindow(origin, { show: false });
  const { webContents } = signIn.window;
  const popupOrigins = [new URL(origin).origin, `https://${ORGANIZATION_HOST}`];
  webContents.setWindowOpenHandler(({ url }) =>
    popupOrigins.includes(URL.parse(url)?.origin ?? '')
      ? { action: 'allow', overrideBrowserWindowOptions: { show: true, autoHideMenuBar: true } }
      : { action: 'deny' },
  );
  webContents.on('did-finish-load', () => {
    runScripts(signIn, signInScript(project, providerId)).catch((error: unknown) => {
      log(`[sso:login] Error injecting script: ${messageOf(error)}`);
      signIn.fail(messageOf(error));
    });
  });
  signIn.load('/');
  return signIn.result;
}

async function runScripts(signIn: SsoWindow, script: string): Promise<void> {
  const sdk = await Promise.all(
    SDK_FILES.map((name) => readFile(join(programFolder, 'node_modules/firebase', name), 'utf8')),
  );
  for (const source of [...sdk, script]) {
    // Checked before each script, since the page may navigate in between.
    if (!signIn.isWaitingOnCloudPage()) return;
    // A script's last value is sent back, and must be cloneable.
    await signIn.window.webContents.executeJavaScript(`${source}\n;undefined`, true);
  }
}

function signInScript({ apiKey, authDomain, projectId }: Project, providerId: string): string {
  const input = { project: { apiKey, authDomain, projectId }, providerId };
  return `(async ({ project, providerId }) => {
    try {
      const auth = firebase.initializeApp(project).auth();
      await auth.setPersistence('none');
      const { user } = await auth.signInWithPopup(new firebase.auth.SAMLAuthProvider(providerId));
      document.title = '${SUCCESS_PREFIX}' + (await user.getIdToken());
    } catch (error) {
      console.error('SSO Error:', error);
      document.title = '${ERROR_PREFIX}' + (error?.message || 'Unknown error');
    }
  })(${JSON.stringify(input)})`;
}
