import type { Locator, Page } from 'playwright-core';

/** The values of the main area's `data-view` attribute that journeys wait for. */
type View = 'auth' | 'library' | 'viewer' | 'generating' | 'error';

/** The header's avatar, which opens the account menu. */
export function accountButton(page: Page): Locator {
  return page.locator('#account-menu-button');
}

/** Waits until the main area shows one of these views, and returns the area. */
export async function waitForView(page: Page, ...views: readonly View[]): Promise<Locator> {
  const area = page.locator(views.map((view) => `[data-view="${view}"]`).join(', '));
  await area.waitFor({ state: 'attached' });
  return area;
}
