/*
 * Renders the whole app around a main area that throws, then checks that the window can still be
 * closed and that the way back works once the fault is gone.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { App } from './App';
import { closeWindow } from './closing';

/**
 * `vi.mock` is moved above the imports, so the state that its factory reads has to be hoisted as
 * well.
 */
const area = vi.hoisted(() => ({ fault: new Error('No such step') as Error | undefined }));
vi.mock('./MainArea', () => ({
  MainArea() {
    if (area.fault) throw area.fault;
    return 'The list';
  },
}));

test('a view that fails to render leaves the window closable, with a way back', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const forceWindowClose = vi.fn();
  vi.stubGlobal('desktopApi', {
    onWindowMaximizedStateChanged: () => () => undefined,
    minimizeWindow: vi.fn(),
    closeWindow: vi.fn(),
    forceWindowClose,
  });
  const screen = await render(<App />);
  await expect.element(screen.getByTitle('Close')).toBeVisible();
  void closeWindow();
  await userEvent.click(screen.getByRole('button', { name: 'Yes' }));
  await expect.poll(() => forceWindowClose).toHaveBeenCalledOnce();

  // Cleared before the click, because going back renders the main area again and it would throw
  // once more.
  area.fault = undefined;
  await userEvent.click(screen.getByRole('button', { name: 'Back to Library' }));
  await expect.element(screen.getByText('The list')).toBeVisible();
});
