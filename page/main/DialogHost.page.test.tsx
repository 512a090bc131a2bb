/*
 * Tests the host of the dialogs with a small table of its own, and the listener for unhandled
 * rejections. Dialogs are opened through the hub, as in the program, and the results are read from
 * the screen and from the hub's `dialogs` and `topErrors`.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { openDialog } from '#page/hub/dialogs';
import { changeHub, currentHub, initialHub } from '#page/hub/store';
import { DialogHost, dialog } from './DialogHost';
import { showUnhandledRejections } from './errors/uncaught-errors';

/**
 * Closes itself on a click, through the `onClose` that the host adds.
 */
function Note({ text, onClose }: { readonly text: string; onClose(): void }) {
  return <button onClick={onClose}>{text}</button>;
}

const table = {
  note: dialog(async () => Note),
  guideNote: dialog(async () => Note, { needsGuide: true }),
  broken: dialog(() => Promise.reject<typeof Note>(new Error('Chunk not found'))),
};
/**
 * The cast lets the names and props of this test's table through in place of the program's own
 * dialogs.
 */
const open = openDialog as (name: keyof typeof table, props: object, onClosed?: () => void) => void;
const errors = () => currentHub().topErrors.map(({ message }) => message);

// The hub is shared by the tests, so dialogs and errors left by one would show up in the next.
beforeEach(() => changeHub({ ...initialHub, currentGuide: sampleGuide() }));

test('a dialog that needs the guide closes with it, and others stay until they close themselves', async () => {
  const screen = await render(<DialogHost table={table} />);
  const onClosed = vi.fn();
  open('note', { text: 'General' });
  open('guideNote', { text: 'About the guide' }, onClosed);
  await expect.element(screen.getByText('About the guide')).toBeVisible();

  // The guide's id no longer matches the one `guideNote` was opened for, so the host closes it.
  // `note` did not ask for a guide and stays.
  changeHub({ currentGuide: sampleGuide({ id: 'other' }) });
  await expect.element(screen.getByText('About the guide')).not.toBeInTheDocument();
  expect(onClosed).toHaveBeenCalledOnce();
  await screen.getByText('General').click();
  expect(currentHub().dialogs).toEqual([]);
});

test('a dialog that fails to load closes with an error, and leaves the others open', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const screen = await render(<DialogHost table={table} />);
  open('note', { text: 'General' });
  open('broken', {});
  // Polled, because the error is reported only after the load has rejected and an effect has run.
  await expect.poll(errors).toEqual([expect.stringContaining('Chunk not found')]);
  await expect.element(screen.getByText('General')).toBeVisible();
});

test('an unhandled rejection is shown as an error, unless it is a cancel', () => {
  // Keeps the listener off the real window, so that the test can take it from the recorded call
  // and invoke it by hand.
  const listen = vi.spyOn(window, 'addEventListener').mockImplementationOnce(() => {});
  showUnhandledRejections();
  const listener = listen.mock.lastCall?.[1] as EventListener;
  // The first reason is an `AbortError`, which counts as a cancel, so two events leave one
  // message.
  for (const reason of [AbortSignal.abort().reason, new Error('Disk full')]) {
    listener(
      new PromiseRejectionEvent('unhandledrejection', { promise: Promise.resolve(), reason }),
    );
  }
  expect(errors()).toEqual([expect.stringContaining('Disk full')]);
});
