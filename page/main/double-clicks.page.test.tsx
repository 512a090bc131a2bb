/*
 * Checks in a browser that the second click of a double click is swallowed once the first has
 * changed the screen, and that it still arrives when nothing has changed. The clicks pass through
 * the window listeners that `ignoreSecondClicks` installs, and mocks count what reaches the
 * handlers. The hub is shared state, so it is reset after each test.
 */
import { useState } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { changeHub, initialHub, useHub } from '#page/hub/store';
import { Button } from '#page/ui/controls/Button';
import { Dialog } from '#page/ui/overlays/Dialog';
import { Menu, MenuItem } from '#page/ui/overlays/Menu';
import '#page/ui/theme.css';
import { ignoreSecondClicks } from './double-clicks';

// Vitest runs the function returned here as the clean-up of the test, so the window listeners do
// not pile up.
beforeEach(() => ignoreSecondClicks());
afterEach(() => changeHub(initialHub));

test.each([
  ['changes the view', { view: 'viewer' }, 1],
  ['opens the edit box of a step', { editingStepId: 'step' }, 1],
  ['opens the edit box of the description', { isEditingGuideDescription: true }, 1],
  ['changes nothing', { view: 'library' }, 2],
] as const)('double-clicking a button that %s', async (_name, change, presses) => {
  const onPress = vi.fn(() => changeHub(change));
  function Screen() {
    const state = useHub((hub) =>
      [hub.view, hub.editingStepId, hub.isEditingGuideDescription].join(),
    );
    // The key remounts the button when the state changes, so the second click meets a new element.
    return <Button key={state} onClick={onPress}>{`In ${state}`}</Button>;
  }
  // Because the view is already `library`, the last case leaves the screen equal and both clicks
  // count: 2 presses, then 3 after the single click.
  changeHub({ view: 'library' });
  const screen = await render(<Screen />);
  const button = screen.getByRole('button');
  await userEvent.dblClick(button);
  expect(onPress).toHaveBeenCalledTimes(presses);
  await userEvent.click(button);
  expect(onPress).toHaveBeenCalledTimes(presses + 1);
});

test('a double click on a menu item or a dialog button presses nothing behind it', async () => {
  const onPressBehind = vi.fn();
  function Page() {
    const [isOpen, setOpen] = useState(false);
    return (
      <div role="none" className="h-screen" onMouseDown={onPressBehind}>
        <Menu button={(props) => <Button {...props}>Options</Button>}>
          <MenuItem onSelect={() => setOpen(true)}>Rename</MenuItem>
        </Menu>
        {isOpen && (
          <Dialog
            title="Rename guide"
            onClose={() => setOpen(false)}
            actions={<Button onClick={() => setOpen(false)}>Cancel</Button>}
          >
            New title
          </Dialog>
        )}
      </div>
    );
  }
  const screen = await render(<Page />);
  await userEvent.click(screen.getByText('Options'));
  // Drops whatever the press on "Options" recorded, so that the final check covers only the two
  // double clicks.
  onPressBehind.mockClear();
  await userEvent.dblClick(screen.getByText('Rename'));
  await expect.element(screen.getByRole('dialog')).toBeVisible();
  // The first click removes the dialog, so the second would land on the page behind it.
  await userEvent.dblClick(screen.getByText('Cancel'));
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
  expect(onPressBehind).not.toHaveBeenCalled();
});
