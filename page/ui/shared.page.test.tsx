/*
 * Checks dialogs, the loading card, the switch, the spinner and the icon font in a real browser,
 * with real key presses and computed styles. The dialog tests share one store: `showModal` puts a
 * config into it, `Window` draws what it holds, and `closeModal` empties it again. The store
 * outlives a test, so a test that must begin without a dialog empties it first.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { create } from 'zustand';
import { ToggleSwitch } from './controls/choices';
import { glyphs } from './glyphs';
import { Icon } from './Icon';
import { Loader } from './Loader';
import { ConfirmationModal, type ModalConfig } from './overlays/ConfirmationModal';
import { CreateFolderModal } from './overlays/CreateFolderModal';
import { LoadingSpinnerIcon } from './pictures';
import { withDetails } from './text/Details';
import { message, plain } from './text/message';
import { currentTranslation, setLanguage } from './text/translation';
import './theme.css';

// Buttons and messages are looked up by their English text, so no test may inherit another
// language.
beforeEach(() => setLanguage('en'));

/**
 * Lives outside React, so a test or a callback can open a dialog without a component at hand.
 * `undefined` means that none is open.
 */
const useModal = create(() => ({ config: undefined as ModalConfig | undefined }));

/**
 * There is no queue: a second call replaces the open dialog at once, also from within `onConfirm`.
 */
function showModal(config: ModalConfig) {
  useModal.setState({ config });
}

/**
 * Compares by identity. If `onConfirm` has already put another config into the store, closing the
 * first one finds a different object and leaves the new dialog open. Callers must therefore pass
 * the very object that was shown, not a copy.
 */
function closeModal(config: ModalConfig) {
  if (useModal.getState().config === config) useModal.setState({ config: undefined });
}

/** Shows one dialog at a time, as the program does. */
function Window() {
  const { config } = useModal();
  if (!config) return <p>closed</p>;
  // No key is set, so when one config directly replaces another, React keeps the same modal
  // instance and changes its props. Whatever the modal does on mounting is not repeated by that
  // alone.
  return <ConfirmationModal config={config} onClose={closeModal} />;
}

const question: ModalConfig = { type: 'question', title: 'Sure?', message: plain('') };

// The labels are in the order of the page. `onConfirm` is what turns a message into a question;
// without it there is a single OK. In the last row `cancelText` names the second answer, and the
// dismiss button takes over the label Cancel.
test.each<[string, ModalConfig, readonly string[]]>([
  ['informs', question, ['OK']],
  ['asks', { ...question, onConfirm: vi.fn() }, ['Cancel', 'Confirm']],
  ['insists', { ...question, onConfirm: vi.fn(), showCancelButton: false }, ['Confirm']],
  [
    'offers two answers',
    {
      ...question,
      onConfirm: vi.fn(),
      confirmText: 'Save',
      cancelText: 'Discard',
      showDismissButton: true,
    },
    ['Discard', 'Save', 'Cancel'],
  ],
])('a dialog that %s has the right buttons', async (_, config, labels) => {
  showModal(config);
  const screen = await render(<Window />);
  const buttons = screen.getByRole('button').elements();
  expect(buttons.map((button) => button.textContent)).toEqual(labels);
});

test('a dialog opened by the confirm callback stays open', async () => {
  const next = { ...question, title: 'Really?' };
  // Confirming swaps the config while the first dialog is still open, the case for which
  // `closeModal` compares configs.
  showModal({ ...question, onConfirm: () => showModal(next) });
  const screen = await render(<Window />);
  // If Escape closed the dialog, the Enter after it would have nothing to confirm and "Really?"
  // would not appear.
  await userEvent.keyboard('{Escape}'); // ignored
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByText('Really?')).toBeVisible();
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByText('closed')).toBeVisible();
});

test('a destructive dialog focuses Cancel, also when it follows another dialog', async () => {
  const onConfirm = vi.fn();
  const last = { ...question, title: 'For good?', onConfirm, isDestructive: true };
  // The first dialog is not destructive, so Enter confirms it and brings up the destructive one in
  // the same modal instance.
  showModal({ ...question, onConfirm: () => showModal(last) });
  const screen = await render(<Window />);
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByText('For good?')).toBeVisible();
  // Enter presses the focused button. Were the focus still on the confirming button, as in the
  // first dialog, this would call `onConfirm`.
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByText('closed')).toBeVisible();
  // The closed dialog alone proves nothing, since confirming closes it too.
  expect(onConfirm).not.toHaveBeenCalled();
});

test('a dialog that comes by itself is not answered by what is being typed', async () => {
  const onConfirm = vi.fn();
  useModal.setState({ config: undefined });
  const screen = await render(
    <>
      <input aria-label="Step" />
      <Window />
    </>,
  );
  const field = screen.getByLabelText('Step');
  await userEvent.type(field, 'Open');
  showModal({ ...question, onConfirm, comesByItself: true });
  await expect.element(screen.getByText('Sure?')).toBeVisible();
  // The text holds spaces and an Enter, the keys that press a focused button. None of them may
  // answer the dialog.
  await userEvent.keyboard(' the{Enter}menu ');
  expect(onConfirm).not.toHaveBeenCalled();
  // The user has to move to the confirming button on purpose, past Cancel, before Enter counts.
  await userEvent.keyboard('{Tab}{Tab}{Enter}');
  expect(onConfirm).toHaveBeenCalledOnce();
  await expect.element(field).toHaveFocus();
});

test('an auto-repeated Enter does not confirm', async () => {
  const onConfirm = vi.fn();
  const screen = await render(
    <>
      <button type="button" onClick={() => showModal({ ...question, onConfirm })}>
        Publish
      </button>
      <Window />
    </>,
  );
  // `Window` subscribes to the store, so this also removes a dialog left by an earlier test, and
  // Tab then starts from a page with just the Publish button.
  useModal.setState({ config: undefined });
  // Holds Enter down for four keydown events, then releases it. The first presses Publish and
  // opens the dialog; the others are repeats that may reach the open dialog.
  await userEvent.keyboard('{Tab}{Enter>4/}');
  await expect.element(screen.getByText('Sure?')).toBeVisible();
  expect(onConfirm).not.toHaveBeenCalled();
  await userEvent.keyboard('{Enter}');
  expect(onConfirm).toHaveBeenCalledOnce();
});

test('a message escapes its values and keeps its own emphasis', async () => {
  // The value carries two kinds of markup, so a leak would show up as an `img` or a `b` element.
  const name = '<img src=x onerror=alert(1)><b>Ftp</b>';
  const { t } = currentTranslation();
  const config = { ...question, message: message(t, 'deployConfig.confirmMessage', name) };
  showModal(config);
  const screen = await render(<Window />);
  const dialog = screen.getByRole('alertdialog').element();
  // The `strong` comes from the translated text. Its content equals the raw name only if the name
  // was escaped exactly once; escaped twice, it would read `&lt;img`.
  expect(dialog.querySelector('strong')?.textContent).toBe(name);
  expect(dialog.querySelector('img, b')).toBeNull();
});

test('the folder dialog submits once and leaves closing to its parent', async () => {
  let finish = () => undefined as void;
  const onClose = vi.fn();
  // Hands the resolver of the promise to `finish`, so the test decides when the creation ends.
  const onCreate = vi.fn(() => new Promise<void>((done) => (finish = done)));
  const screen = await render(<CreateFolderModal onClose={onClose} onCreate={onCreate} />);
  await userEvent.keyboard('   {Enter}');
  expect(onCreate).not.toHaveBeenCalled();
  // The three spaces typed before are still in the field, so the call shows that the ends are
  // trimmed and the double space inside is kept. Tab and ArrowRight choose the colour, Shift+Tab
  // goes back, and the second Enter falls into the pending creation.
  await userEvent.keyboard('My  folder {Tab}{ArrowRight}{Shift>}{Tab}{/Shift}{Enter}{Enter}');
  expect(onCreate).toHaveBeenCalledExactlyOnceWith('My  folder', '#EF4444');
  const submit = screen.getByRole('button', { name: 'Create' });
  await expect.element(submit).toBeDisabled();
  finish();
  await expect.element(submit).toBeEnabled();
  expect(onClose).not.toHaveBeenCalled();
  await userEvent.keyboard('{Escape}');
  expect(onClose).toHaveBeenCalledOnce();
});

test('progress jumps to the completed step, then trickles towards the next', async () => {
  const screen = await render(<Loader progress={{ current: 15, total: 40 }} />);
  const fill = screen.getByRole('progressbar').element().firstElementChild as HTMLElement;
  expect([fill.style.width, fill.style.transitionDuration]).toEqual(['37.5%', '0.5s']);
  // A step is 2.5%, and the trickle aims at 95% of it: 37.5 + 0.95 × 2.5 = 39.875, just short of
  // the 40% of step 16. The style holds the target of the transition, so there is no need to wait
  // 15 seconds.
  await expect.poll(() => fill.style.width).toBe('39.875%');
  expect(fill.style.transitionDuration).toBe('15s');
  // The numbers are the same but the object is new, and the bar starts again from the completed
  // step.
  await screen.rerender(<Loader progress={{ current: 15, total: 40 }} />);
  expect([fill.style.width, fill.style.transitionDuration]).toEqual(['37.5%', '0.5s']);
  await screen.rerender(<Loader progress={{ current: 30, total: 40 }} />);
  await screen.rerender(<Loader progress={{ current: 40, total: 40 }} />);
  // Waits longer than the half-second jump, to catch a trickle left over from 30 of 40 or one that
  // would run past the end.
  await new Promise((done) => setTimeout(done, 700));
  expect([fill.style.width, fill.style.transitionDuration]).toEqual(['100%', '0.5s']);
});

test('continuing in the background pulses the bell, then calls back after the animation', async () => {
  const pulses: number[] = [];
  const calls: number[] = [];
  const notePulse = () => pulses.push(performance.now());
  window.addEventListener('trigger-notification-pulse', notePulse, { once: true });
  const screen = await render(<Loader onBackToLibrary={() => calls.push(performance.now())} />);
  await userEvent.click(screen.getByRole('button'));
  await expect.poll(() => calls).toHaveLength(1);
  expect(pulses).toHaveLength(1);
  // A missing entry would become NaN, which fails the comparison instead of passing unnoticed.
  expect(Number(calls[0]) - Number(pulses[0])).toBeGreaterThan(500);
});

test('"copied" is shown only when copying the details succeeded', async () => {
  const copies: string[] = [];
  vi.spyOn(navigator.clipboard, 'writeText').mockImplementation(async (text) => {
    // `push` returns the new length: the first call gets 1 and rejects, the second gets 2 and
    // succeeds.
    if (copies.push(text) === 1) throw new Error('Not allowed');
  });
  const failure = { title: 'Failed', details: 'Error 503' };
  const screen = await render(<Loader status={failure} onRetry={() => undefined} />);
  await userEvent.click(screen.getByText('Show details'));
  const copy = screen.getByTitle('Copy details');
  await userEvent.click(copy);
  expect(screen.getByText('Copied!').query()).toBeNull();
  await userEvent.click(copy);
  await expect.element(screen.getByText('Copied!')).toBeVisible();
  expect(copies).toEqual(['Error 503', 'Error 503']);
});

test('a failure with a known reason shows it, and folds the technical details away', async () => {
  const details = withDetails('The file is damaged.', 'moov atom not found');
  const screen = await render(
    <Loader status={{ title: 'Failed', details }} onRetry={() => undefined} />,
  );
  await expect.element(screen.getByText('The file is damaged.')).toBeVisible();
  // The locator matches parts of a text, and null means absent from the page, not merely hidden.
  expect(screen.getByText('moov atom').query()).toBeNull();
  await userEvent.click(screen.getByText('Show details'));
  await expect.element(screen.getByText('moov atom not found')).toBeVisible();
});

test('a failure that cannot be tried again gives its reason, and promises no retry', async () => {
  const screen = await render(<Loader status={{ title: 'Failed', details: 'Error 503' }} />);
  await expect.element(screen.getByText('Error 503')).toBeVisible();
  expect(screen.getByText('You can try again', { exact: false }).query()).toBeNull();
});

test('a switch is controlled and does not submit its form', async () => {
  // Prevents the default, so that a wrong submit fails the test instead of reloading its page.
  const submit = vi.fn((event: { preventDefault(): void }) => event.preventDefault());
  const onChange = vi.fn();
  const screen = await render(
    <form onSubmit={submit}>
      <ToggleSwitch title="Shadow" checked={false} onChange={onChange} />
    </form>,
  );
  await userEvent.keyboard('{Tab} ');
  expect(onChange).toHaveBeenCalledExactlyOnceWith(true);
  // The parent still passes false, so the switch must stay off although it has just reported true.
  await expect.element(screen.getByRole('switch')).not.toBeChecked();
  expect(submit).not.toHaveBeenCalled();
});

test('the spinner scales with the font size', async () => {
  const screen = await render(
    <p className="text-[24px]">
      <LoadingSpinnerIcon className="mr-2" title="blue" />
      <LoadingSpinnerIcon className="text-white" title="white" />
    </p>,
  );
  const [blue, white] = ['blue', 'white'].map((name) =>
    getComputedStyle(screen.getByRole('status', { name }).element()),
  );
  expect(blue?.width).toBe('24px');
  // Without a colour class the spinner has a colour of its own, not the inherited one;
  // `text-white` must override it.
  expect(blue?.color).not.toBe(getComputedStyle(document.body).color);
  expect(white?.color).toBe('rgb(255, 255, 255)');
});

test('the icon font has every glyph', async () => {
  const screen = await render(glyphs.map((name) => <Icon key={name} name={name} title={name} />));
  // Until the font is loaded, the browser would measure the names as ordinary letters.
  await document.fonts.load('24px "Material Icons Outlined"', 'add');
  const missing = glyphs.filter((name) => {
    const icon = screen.getByTitle(name, { exact: true }).element();
    // The font draws a whole name as one glyph, 24 pixels wide here. A name it lacks is set letter
    // by letter and comes out with another width.
    return !(icon instanceof HTMLElement) || icon.offsetWidth !== 24;
  });
  expect(missing).toEqual([]);
});
