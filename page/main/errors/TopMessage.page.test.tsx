/*
 * Checks where error messages and the short notification appear, and how the page, a dialog and
 * the scroll position make way for them. The tests put messages into the hub with `setError` or
 * `setTopNotification`, then measure the rendered elements. The room for errors follows from a
 * `ResizeObserver`, a moment after the message renders, so positions that depend on it are polled.
 * The hub outlives a single test, so the tests with errors close or dismiss them before they end.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { dismissError, setError, setTopNotification } from '#page/hub/messages';
import { changeHub, currentHub } from '#page/hub/store';
import { Modal } from '#page/ui/overlays/Dialog';
import { ScrollArea } from '#page/ui/ScrollArea';
import '#page/ui/theme.css';
import { withDetails } from '#page/ui/text/Details';
import { EditorScrollArea } from '../header/EditorScrollArea';
import { topErrorsHeight } from './room';
import { TopErrorsRoom, TopMessage } from './TopMessage';

test('a repeated error shows above whatever has opened since', async () => {
  const screen = await render(
    <>
      <TopMessage />
      <div popover="manual" style={{ width: '100vw', height: '100vh' }} />
    </>,
  );
  // A locator looks its element up anew at each use, so it can be made before any error exists.
  const close = screen.getByRole('button', { name: 'Close' });
  setError('Not saved.', 'Disk full');
  await expect.element(close).toBeVisible();
  // This popover fills the window and now lies above the error, so it would catch the click on
  // "Close".
  screen.container.querySelector<HTMLElement>('[style]')?.showPopover();
  // The text is the same, but the new error makes the message popover close and reopen, which puts
  // it on top again. Both errors share one notice, so one click closes them.
  setError('Not saved.', 'Disk full');
  await close.click();
  await expect.element(close).not.toBeInTheDocument();
});

test('an error stays above a dialog that opens later', async () => {
  // Passing the same element again lets React keep the mounted message. The errors have not
  // changed either, so the popover is not reopened by its own effect; it has to react to the
  // dialog that opens.
  const messages = <TopMessage />;
  const screen = await render(messages);
  setError('Not saved.');
  const close = screen.getByRole('button', { name: 'Close' });
  await expect.element(close).toBeVisible();
  await screen.rerender(
    <>
      {messages}
      <Modal scrimClassName="p-0" className="h-full" />
    </>,
  );
  await close.click();
  await expect.element(close).not.toBeInTheDocument();
});

test('technical details are folded away', async () => {
  const screen = await render(<TopMessage />);
  // The last of the 40 lines is looked up, since it is the one that is furthest down.
  const output = Array.from({ length: 40 }, (_, index) => `line ${index}`).join('\n');
  setError('The video was not exported.', withDetails('The disk is full.', output));
  const details = screen.getByText('line 39');
  await expect.element(details).not.toBeVisible();
  await screen.getByText('Show details').click();
  await expect.element(details).toBeVisible();
  const error = screen.getByRole('alert');
  // Forty lines fit into 250 pixels only if each is below 6.25 pixels high, so the unfolded
  // details must be limited in height.
  expect(error.element().clientHeight).toBeLessThan(250);
  await screen.getByRole('button', { name: 'Close' }).click();
});

test('operations that failed alike show one message, until all have succeeded', async () => {
  const screen = await render(<TopMessage />);
  const failBoth = () => {
    // Same text under two keys: the hub holds two errors, while `distinctMessages` leaves one
    // notice.
    for (const key of ['edits', 'copy']) setError('Not saved.', 'Disk full', { key });
  };
  const messages = screen.getByRole('alert');
  failBoth();
  await expect.element(messages).toHaveTextContent('Not saved. Disk full');
  // One operation has succeeded, but `edits` still stands for the same text, so the message must
  // stay.
  dismissError('copy');
  await expect.element(messages).toBeVisible();
  dismissError('edits');
  await expect.element(messages).not.toBeInTheDocument();

  // Closing by hand goes by the text instead of the key, so a single click removes both errors.
  failBoth();
  await screen.getByRole('button', { name: 'Close' }).click();
  await expect.element(messages).not.toBeInTheDocument();
});

test('errors push the page down instead of covering it, until they are closed', async () => {
  const screen = await render(
    <>
      <TopErrorsRoom />
      <button type="button" style={{ width: '100%', height: '50vh' }}>
        The page
      </button>
      <TopMessage />
    </>,
  );
  const topOfPage = () => screen.getByText('The page').element().getBoundingClientRect().top;
  // Measured before any error exists, as the position that the page must return to exactly.
  const free = topOfPage();
  setError('Not saved.');
  setError('Not exported.');
  // Newer errors are lower in the stack, so the bottom of the last one is where the page has to
  // begin.
  const last = screen.getByRole('alert').last();
  await expect.element(last).toBeVisible();
  await expect
    .poll(() => topOfPage() - last.element().getBoundingClientRect().bottom)
    .toBeCloseTo(0, 0);

  // With two notices the name "Close" is ambiguous, hence `first()`; the next line needs no such
  // choice, since one notice is left.
  await screen.getByRole('button', { name: 'Close' }).first().click();
  await screen.getByRole('button', { name: 'Close' }).click();
  await expect.poll(topOfPage).toBe(free);
});

test('what is being read stays where it is when errors come and go', async () => {
  await page.viewport(800, 600);
  const screen = await render(
    <div className="flex h-screen flex-col">
      <TopErrorsRoom />
      <EditorScrollArea>
        <p className="mt-[300px] h-[3000px]">The text</p>
      </EditorScrollArea>
      <TopMessage />
    </div>,
  );
  // Outside the viewer, `EditorScrollArea` keeps the header visible whatever the scroll position,
  // and the library treats the top of the page differently.
  changeHub({ view: 'viewer' });
  const text = screen.getByText('The text').element();
  const topOfText = () => text.getBoundingClientRect().top;
  // At 0 the header is shown, at 1000 it is hidden. In both cases the area scrolls by as much as
  // the errors take, so the text does not move.
  for (const scrollTop of [0, 1000]) {
    screen.getByRole('main').element().scrollTop = scrollTop;
    await expect.poll(() => currentHub().isHeaderVisible).toBe(scrollTop === 0);
    // Hiding the header changes the padding over 300 ms. A position measured during that
    // transition would not be a fixed point to compare with.
    await Promise.all(document.getAnimations().map(({ finished }) => finished));
    const before = topOfText();
    setError('Not saved.');
    setError('Not exported.');
    await expect.element(screen.getByRole('alert').last()).toBeVisible();
    // Waits until the observer has measured the stack of both notices, since the scroll position
    // is corrected only then.
    await expect.poll(() => topErrorsHeight()).toBeGreaterThan(60);
    expect(topOfText()).toBeCloseTo(before, 0);
    await screen.getByRole('button', { name: 'Close' }).first().click();
    await screen.getByRole('button', { name: 'Close' }).click();
    await expect.poll(() => topErrorsHeight()).toBe(0);
    expect(topOfText()).toBeCloseTo(before, 0);
    // The correction fires scroll events, too. They must not count as the user's scrolling, or the
    // errors would hide or show the header.
    expect(currentHub().isHeaderVisible).toBe(scrollTop === 0);
  }
});

test('an error moves the top of the library down, and no text that is being read', async () => {
  await page.viewport(800, 600);
  const screen = await render(
    <div className="flex h-screen flex-col">
      <TopErrorsRoom />
      <ScrollArea>
        <p className="h-[3000px]">The guides</p>
      </ScrollArea>
      <TopMessage />
    </div>,
  );
  changeHub({ view: 'library' });
  const area = screen.getByRole('main').element();
  const topOfGuides = () => screen.getByText('The guides').element().getBoundingClientRect().top;
  // At 0 the library is not scrolled along, so the guides move down by the height of the error. At
  // 1000 an error of 50 pixels would change `scrollTop` to 1050, and the text stays.
  for (const scrollTop of [0, 1000]) {
    area.scrollTop = scrollTop;
    const before = topOfGuides();
    setError('Not saved.');
    await expect.poll(() => topErrorsHeight()).toBeGreaterThan(30);
    const moved = scrollTop === 0 ? topErrorsHeight() : 0;
    expect(topOfGuides() - before).toBeCloseTo(moved, 0);
    await screen.getByRole('button', { name: 'Close' }).click();
    await expect.poll(() => topErrorsHeight()).toBe(0);
    expect(topOfGuides()).toBeCloseTo(before, 0);
  }
});

test('errors push a dialog down, too', async () => {
  const screen = await render(
    <>
      <Modal scrimClassName="p-0" className="h-full" />
      <TopMessage />
    </>,
  );
  const topOfDialog = () => screen.getByRole('dialog').element().getBoundingClientRect().top;
  // Without padding and at full height, the dialog has no gap of its own that could hide a missing
  // shift.
  const free = topOfDialog();
  setError('Not saved.');
  const error = screen.getByRole('alert');
  await expect.element(error).toBeVisible();
  await expect
    .poll(() => topOfDialog() - error.element().getBoundingClientRect().bottom)
    .toBeGreaterThanOrEqual(0);
  await screen.getByRole('button', { name: 'Close' }).click();
  await expect.poll(topOfDialog).toBe(free);
});

test.each([false, true])(
  'a short message stays in the title bar; persistent: %s',
  async (persistent) => {
    // The width is fixed, because a narrower window could wrap the message and make the notice
    // higher.
    await page.viewport(1111, 889);
    const screen = await render(<TopMessage />);
    // A persistent message also gets a "Close" button, which must not make the notice outgrow the
    // 32 pixels.
    const message = 'Blur has been applied to 12 additional images.';
    setTopNotification({ type: 'success', message, persistent });
    const notice = screen.getByRole('status');
    await expect.element(notice).toHaveTextContent(message);
    expect(notice.element().getBoundingClientRect().bottom).toBeLessThanOrEqual(32);
  },
);
