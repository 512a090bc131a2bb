/*
 * Checks menus, submenus and dialogs in a real browser, with real key presses and pointer moves,
 * because focus, stacking and placement depend on it. Most tests render `Card` or a small dialog,
 * act on it, and compare the focused element or the measured boxes. The steps within a test build
 * on each other: each one starts from the focus and the open layers that the step before has left.
 */
import { StrictMode, useState, type ReactElement } from 'react';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Button, IconButton } from '../controls/Button';
import { Field, TextInput } from '../controls/Field';
import { Dialog } from './Dialog';
import { ContextMenu, Menu, MenuItem, SubMenu } from './Menu';
import '../theme.css';

/**
 * Names the focused element by its title, or by its text if it has none. Items that also render an
 * `Icon` are compared with `toContain`, since the icon may add text of its own.
 */
const focused = () =>
  document.activeElement?.getAttribute('title') ?? document.activeElement?.textContent;

/** Renders in StrictMode, which mounts every layer twice. */
const show = (element: ReactElement) => render(element, { wrapper: StrictMode });

/** A clickable card with a menu whose "Rename" item opens a dialog. */
function Card({ onOpen, onMove }: { onOpen(): void; onMove(): void }) {
  // Kept in the card, not in the menu item, so that the dialog outlives the menu that opened it.
  const [dialog, setDialog] = useState(false);
  return (
    <div role="none" onClick={onOpen} onKeyDown={onOpen} className="card p-4">
      <Menu button={(props) => <IconButton {...props} icon="more_vert" title="Options" />}>
        <MenuItem icon="edit" onSelect={() => setDialog(true)}>
          Rename
        </MenuItem>
        <MenuItem disabled onSelect={onOpen}>
          Share
        </MenuItem>
        <SubMenu label="Move">
          <MenuItem onSelect={onMove}>Finance</MenuItem>
        </SubMenu>
        <MenuItem onSelect={onOpen}>Trash</MenuItem>
      </Menu>
      <button type="button">After</button>
      {dialog && (
        <Dialog
          title="Rename guide"
          onClose={() => setDialog(false)}
          actions={<Button>Save</Button>}
        >
          <Field label="Name">
            <TextInput value="" onChange={() => undefined} />
          </Field>
        </Dialog>
      )}
    </div>
  );
}

test('a menu works by keyboard alone, and its events do not bubble to the parent card', async () => {
  const onOpen = vi.fn();
  const onMove = vi.fn();
  const screen = await show(<Card onOpen={onOpen} onMove={onMove} />);
  await userEvent.keyboard('{Tab}');
  expect(focused()).toBe('Options');
  onOpen.mockClear(); // the card received that Tab
  await userEvent.click(screen.getByTitle('Options'));
  onOpen.mockClear(); // and that click
  expect(focused()).toContain('Rename');
  // The enabled items are Rename, Move and Trash, as Finance is not mounted yet; from index 0 the
  // next one is Move.
  await userEvent.keyboard('{ArrowDown}');
  expect(focused()).toContain('Move'); // past the disabled one
  await userEvent.keyboard('{ArrowRight}');
  expect(focused()).toBe('Finance');
  // Closes only the submenu, the topmost layer, and gives the focus back to the item that opened
  // it.
  await userEvent.keyboard('{Escape}');
  expect(focused()).toContain('Move');
  await userEvent.keyboard('t');
  expect(focused()).toBe('Trash');
  // From Trash, Down wraps to Rename, Up wraps back to Trash, and Up again reaches Move. Right
  // then opens the submenu on Finance, and Enter selects it.
  await userEvent.keyboard('{ArrowDown}{ArrowUp}{ArrowUp}{ArrowRight}{Enter}');
  expect(onMove).toHaveBeenCalledOnce();
  await expect.element(screen.getByRole('menu')).not.toBeInTheDocument();
  expect(focused()).toBe('Options');
  // `onOpen` is also the action of Trash, so this shows both that no event reached the card and
  // that moving over Trash did not select it.
  expect(onOpen).not.toHaveBeenCalled();
});

test('a menu closes on Tab, on an outside click and on a click on its button', async () => {
  const screen = await show(
    <>
      <iframe title="Video" srcDoc="A video" sandbox="" className="float-right" />
      <Card onOpen={vi.fn()} onMove={vi.fn()} />
    </>,
  );
  // A locator queries anew on each use, so it can be made before the menu opens and serves every
  // reopening.
  const menu = screen.getByRole('menu');
  await userEvent.click(screen.getByTitle('Options'));
  // The menu closes during the keydown, so the browser moves on from the menu button to After.
  await userEvent.keyboard('{Tab}');
  await expect.element(menu).not.toBeInTheDocument();
  expect(focused()).toBe('After');
  await userEvent.click(screen.getByTitle('Options'));
  await userEvent.click(screen.getByText('After'));
  await expect.element(menu).not.toBeInTheDocument();
  expect(focused()).toBe('After');
  await userEvent.click(screen.getByTitle('Options'));
  await expect.element(menu).toBeVisible();
  // The press must not count as an outside one: it would close the menu, and the click would then
  // toggle it open again.
  await userEvent.click(screen.getByTitle('Options'));
  await expect.element(menu).not.toBeInTheDocument();
  await userEvent.click(screen.getByTitle('Options'));
  // A press inside an iframe sends no mouse event to this document, so this covers a different way
  // of closing than the click on After.
  await userEvent.click(screen.getByTitle('Video'));
  await expect.element(menu).not.toBeInTheDocument();
});

test('submenus follow the pointer, and one click switches between menus', async () => {
  const screen = await show(
    <>
      <Menu button={(props) => <Button {...props}>Sort</Button>}>
        <MenuItem onSelect={vi.fn()}>Title</MenuItem>
        <MenuItem checked onSelect={vi.fn()}>
          Date
        </MenuItem>
      </Menu>
      <Card onOpen={vi.fn()} onMove={vi.fn()} />
    </>,
  );
  await userEvent.click(screen.getByTitle('Options'));
  await userEvent.hover(screen.getByText('Move'));
  const folder = screen.getByText('Finance');
  await expect.element(folder).toBeVisible();
  await userEvent.hover(folder);
  // Longer than the 300 ms closing delay, so a submenu that wrongly closed under the pointer would
  // be gone by now.
  await new Promise((done) => setTimeout(done, 400));
  await expect.element(folder).toBeVisible();
  await userEvent.hover(screen.getByText('Trash'));
  await expect.element(folder).not.toBeInTheDocument();
  await userEvent.click(screen.getByText('Sort'));
  await expect.element(screen.getByText('Trash')).not.toBeInTheDocument();
  // Date is the second item, but it is checked, which marks it for the first focus.
  expect(focused()).toBe('Date');
});

test('a dialog opened from a menu traps the focus and restores it to the menu button', async () => {
  const screen = await show(<Card onOpen={vi.fn()} onMove={vi.fn()} />);
  await userEvent.click(screen.getByTitle('Options'));
  await userEvent.keyboard('{Enter}');
  const dialog = screen.getByRole('dialog', { name: 'Rename guide' });
  await expect.element(dialog).toBeVisible();
  // The field gets the focus although the close button precedes it in the dialog.
  expect(document.activeElement?.tagName).toBe('INPUT');
  await userEvent.keyboard('{Tab}');
  expect(focused()).toBe('Save');
  // Save is the last control, so Tab wraps to the close button in the header, and Shift+Tab wraps
  // back.
  await userEvent.keyboard('{Tab}');
  expect(focused()).toBe('Close');
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  expect(focused()).toBe('Save');
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).not.toBeInTheDocument();
  // The Rename item is gone by now, so the focus goes to the button of its menu.
  expect(focused()).toBe('Options');
});

test('Tab in a menu at the end of a dialog stays in the dialog', async () => {
  const menu = (
    <Menu button={(props) => <IconButton {...props} icon="more_vert" title="Options" />}>
      <MenuItem onSelect={vi.fn()}>Copy</MenuItem>
      <MenuItem onSelect={vi.fn()}>Delete</MenuItem>
    </Menu>
  );
  const screen = await show(
    <>
      <Dialog title="Rename" onClose={vi.fn()} actions={menu}>
        Text
      </Dialog>
      <button type="button">Below</button>
    </>,
  );
  // The menu button is the last control of the dialog. Tab has to close the menu and then wrap to
  // Close, not leave for Below.
  await userEvent.click(screen.getByTitle('Options'));
  await userEvent.keyboard('{Tab}');
  expect(focused()).toBe('Close');
});

/** A dialog whose button "Save" cannot keep the focus once it is pressed. */
function SavingDialog({ fate }: { fate: string }) {
  const [isPressed, setPressed] = useState(false);
  // A fate that starts with "removed" unmounts this button on press; otherwise it stays, disabled.
  // "removed at the end" also leaves out After, which makes Save the last control.
  const save = (
    <Button disabled={isPressed} onClick={() => setPressed(true)}>
      Save
    </Button>
  );
  return (
    <>
      <Dialog title="Settings" onClose={vi.fn()}>
        <Button>Before</Button>
        <p>{!(isPressed && fate.startsWith('removed')) && save}</p>
        {fate !== 'removed at the end' && <Button>After</Button>}
      </Dialog>
      <button type="button">Below</button>
    </>
  );
}

test.each([
  ['disabled', '{Tab}', 'After'],
  ['removed', '{Tab}', 'After'],
  ['removed', '{Shift>}{Tab}{/Shift}', 'Before'],
  ['removed at the end', '{Tab}', 'Close'],
])('after a pressed button is %s, %s goes on to "%s"', async (fate, keys, expected) => {
  const screen = await show(<SavingDialog fate={fate} />);
  await userEvent.click(screen.getByText('Save'));
  // The browser drops the focus to the body, so the next Tab has to start from where Save stood,
  // not from the top of the dialog.
  await expect.poll(() => document.activeElement).toBe(document.body);
  await userEvent.keyboard(keys);
  expect(focused()).toBe(expected);
});

test('a dialog locks scrolling and closes only on a click that starts on the backdrop', async () => {
  const onClose = vi.fn();
  const screen = await show(
    <Dialog title="Rename" onClose={onClose}>
      Text
    </Dialog>,
  );
  const scrim = screen.getByRole('dialog').element().parentElement;
  if (!scrim) throw new Error('The dialog stands on nothing.');
  // The press starts on the text and ends on the backdrop, as when selecting text too far. The
  // browser may send the resulting click to the scrim, which is why `Modal` listens for the mouse
  // press instead.
  await userEvent.dragAndDrop(screen.getByText('Text'), scrim, { targetPosition: { x: 3, y: 3 } });
  expect(onClose).not.toHaveBeenCalled();
  // Makes the page taller than the window; otherwise it could not scroll even without the lock.
  document.body.style.height = '300vh';
  await userEvent.wheel(scrim, { delta: { y: 200 } });
  // Scrolling may lag behind the wheel event, and an immediate check would pass too early.
  await new Promise((done) => setTimeout(done, 200));
  expect(window.scrollY).toBe(0);
  document.body.style.height = '';
  await userEvent.click(scrim, { position: { x: 3, y: 3 } });
  expect(onClose).toHaveBeenCalledExactlyOnceWith('backdrop');
});

test('menus open next to their button and flip at the viewport edge', async () => {
  const onClose = vi.fn();
  // With 5 px left on either side, the menu fits neither to the right of the point nor below it.
  const at = { x: window.innerWidth - 5, y: window.innerHeight - 5 };
  // `contain-paint` makes this box the containing block of fixed descendants, so an anchor
  // rendered in place would be off by its margin.
  const screen = await show(
    <div className="m-8 contain-paint">
      <ContextMenu at={at} onClose={onClose}>
        <MenuItem onSelect={onClose}>Copy</MenuItem>
      </ContextMenu>
    </div>,
  );
  const box = screen.getByRole('menu').element().getBoundingClientRect();
  expect(box.right).toBeCloseTo(at.x, 0);
  expect(box.bottom).toBeLessThanOrEqual(at.y);
  // In a window 800 px high the point is at 795, so the bottom edge must lie above 785 and at most
  // at 795.
  expect(box.bottom).toBeGreaterThan(at.y - 10);
});

test.each([
  ['left', false],
  ['right', true],
] as const)(
  'at the %s edge, menus longer than the window scroll beside their button and item',
  async (_edge, end) => {
    // 80 items are meant to exceed the window height, in the menu and in its submenu alike.
    const folders = Array.from({ length: 80 }, (_, index) => (
      <MenuItem key={index} onSelect={vi.fn()}>{`Folder ${index}`}</MenuItem>
    ));
    const screen = await show(
      <div className={`fixed top-2 ${end ? 'right-2' : 'left-2'}`}>
        <Menu end={end} button={(props) => <Button {...props}>Actions</Button>}>
          <SubMenu label="Move">{folders}</SubMenu>
          {folders}
        </Menu>
      </div>,
    );
    // Index 0 is the menu and 1 the submenu, which follows it in document order.
    const boxOf = (index: number) =>
      screen.getByRole('menu').nth(index).element().getBoundingClientRect();
    const button = screen.getByRole('button', { name: 'Actions' });
    await button.click();
    expect(boxOf(0).top).toBeGreaterThanOrEqual(button.element().getBoundingClientRect().bottom);
    await screen.getByRole('menuitem', { name: 'Move' }).hover();
    await expect.element(screen.getByRole('menu').nth(1)).toBeVisible();
    const [menu, submenu] = [boxOf(0), boxOf(1)];
    // The submenu opens towards the free side: left of the menu at the right edge, otherwise right
    // of it. A small overlap gives a negative gap, hence `Math.abs`.
    const gap = end ? menu.left - submenu.right : submenu.left - menu.right;
    expect(Math.abs(gap)).toBeLessThan(10);
    for (const { top, bottom } of [menu, submenu]) {
      expect(top).toBeGreaterThanOrEqual(0);
      expect(bottom).toBeLessThanOrEqual(innerHeight);
    }
  },
);
