/** The publishing targets for journeys and benchmarks, and the steps to reach them, in English. */
import type { Page } from 'playwright-core';
import { startGoogle } from '#standin/google/service';
import { startConfluence } from '#standin/publishing/confluence';
import { startFtp } from '#standin/publishing/ftp';
import { startMicrosoft } from '#standin/publishing/microsoft';
import { startWordPress } from '#standin/publishing/wordpress';
import type { Program } from './driver';
import { pressIn } from './google';

export async function startTargets(buildSettings: object = {}) {
  const [wordpress, confluence, ftp, microsoft] = await Promise.all([
    startWordPress(),
    startConfluence(),
    startFtp(),
    startMicrosoft(),
  ]);
  const google = await startGoogle({ ...microsoft.buildSettings, ...buildSettings });
  const targets = { wordpress, confluence, ftp, microsoft, google };
  return {
    ...targets,
    env: google.env,
    /** The user's settings for every target that has a form. */
    user: {
      wordpressSettings: wordpress.settings,
      confluenceSettings: confluence.settings,
      ftpSettings: ftp.settings,
      sharepointSettings: microsoft.settings,
    },
    close: async () => void (await Promise.all(Object.values(targets).map(({ close }) => close()))),
  };
}

export async function chooseTarget(program: Program, page: Page, name: string): Promise<void> {
  await pressIn(program, page)('Publish');
  await program.click(page.getByRole('menuitem', { name }));
}

/** Chooses a target that is not set up, and follows the warning to its card in the settings. */
export async function goToCard(program: Program, page: Page, name: string): Promise<void> {
  await chooseTarget(program, page, name);
  await pressIn(program, page)('Go to Settings');
  await openCard(program, page, name);
}

function openCard(program: Program, page: Page, name: string): Promise<void> {
  return program.click(page.getByRole('button', { name: new RegExp(`^${name} Integration`) }));
}

/** Opens the card's sign-in window, and consents. */
export async function signInToSharePoint(program: Program, page: Page): Promise<void> {
  await pressIn(program, page)('Sign in with Microsoft');
  const consent = await program.page('/oauth2/v2.0/authorize');
  const closed = consent.waitForEvent('close');
  await program.click(consent.getByRole('link', { name: 'Allow' }));
  await closed;
  await page.getByText('Connected as').waitFor();
}
