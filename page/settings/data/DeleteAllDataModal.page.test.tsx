/*
 * Checks which typed phrases start the deletion in two languages: case and outer spaces do not
 * matter, while inner spaces and the language do.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { languageLoaded, setLanguage } from '#page/ui/text/translation';
import { DeleteAllDataModal } from './DeleteAllDataModal';

test.each([
  ['en', ' Delete all ', true],
  ['en', 'DELETE  ALL', false],
  ['en', 'DELETE', false],
  ['es', 'DELETE ALL', false],
  ['es', 'eliminar todo', true],
])('in "%s", Enter after "%s" deletes: %s', async (language, typed, deletes) => {
  setLanguage(language);
  await languageLoaded();
  // Never settles, so the deletion is still running when Escape arrives.
  const onConfirm = vi.fn(() => new Promise<void>(() => undefined));
  const onClose = vi.fn();
  await render(<DeleteAllDataModal guideCount={2} onClose={onClose} onConfirm={onConfirm} />);
  // Types without a click first, which relies on the field having the focus when the dialog opens.
  await userEvent.keyboard(`${typed}{Enter}{Escape}`);
  expect(onConfirm).toHaveBeenCalledTimes(deletes ? 1 : 0);
  // A running deletion keeps the dialog open.
  expect(onClose).toHaveBeenCalledTimes(deletes ? 0 : 1);
});
