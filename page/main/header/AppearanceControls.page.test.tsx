/*
 * Chooses two themes in the opened menu, with the result of saving prescribed for each, and checks
 * that only the failed save puts an error into the hub.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { currentHub } from '#page/hub/store';
import { updateUserSettings } from '#page/session/settings';
import { Menu } from '#page/ui/overlays/Menu';
import '#page/ui/theme.css';
import { AppearanceControls } from './AppearanceControls';

// With `spy`, the module keeps its real functions, yet single calls can be given other results.
vi.mock('#page/session/settings', { spy: true });

test('a theme that could not be saved is reported, a saved one is not', async () => {
  await render(
    <Menu button={(props) => <button {...props}>Account</button>}>
      <AppearanceControls />
    </Menu>,
  );
  await page.getByRole('button', { name: 'Account' }).click();

  // The results are used up in order: "Dark" is saved, "Light" is not.
  vi.mocked(updateUserSettings).mockResolvedValueOnce(true).mockResolvedValueOnce(false);
  await page.getByRole('menuitemradio', { name: 'Dark' }).click();
  expect(currentHub().topErrors).toEqual([]);
  await page.getByRole('menuitemradio', { name: 'Light' }).click();
  await expect
    .poll(() => currentHub().topErrors)
    .toMatchObject([{ message: 'Could not save last changes.' }]);
});
