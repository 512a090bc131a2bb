/** Steps through the windows of the stand-in for Google, in English. */
import type { Page } from 'playwright-core';
import type { Program } from './driver';

export function pressIn(program: Program, page: Page) {
  return (name: string) =>
    program.click(page.getByRole('button', { name, exact: true }).filter({ visible: true }).last());
}

/** Answers the consent page, and waits until its window has gone. */
export async function answerConsent(program: Program, answer: 'Allow' | 'Deny'): Promise<void> {
  const consent = await program.page('/o/oauth2');
  const closed = consent.waitForEvent('close');
  await program.click(consent.getByRole('link', { name: answer }));
  await closed;
}

/** Opens the settings on Drive's card. */
export async function openDriveCard(program: Program, page: Page): Promise<void> {
  await pressIn(program, page)('Settings');
  await pressIn(program, page)('Integrations');
  await program.click(page.getByRole('button', { name: /^Google Drive Sync/ }));
}

/** Signs in to Drive for a user whose folder is chosen already, and returns to the library. */
export async function connectDrive(program: Program, page: Page): Promise<void> {
  await openDriveCard(program, page);
  await pressIn(program, page)('Sign in with Google');
  await answerConsent(program, 'Allow');
  await page.getByText('Connected as').waitFor();
  await closeSettings(program, page);
  await page.getByText('Connected as').waitFor({ state: 'detached' });
}

export function closeSettings(program: Program, page: Page): Promise<void> {
  return program.click(page.locator('#tutorial-settings-close-btn'));
}
