import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { dismissError, setError, setTopNotification } from '#page/hub/messages';
import { Modal } from '#page/ui/overlays/Dialog';
import '#page/ui/theme.css';
import { withDetails } from '#page/ui/text/Details';
import { TopErrorsRoom, TopMessage } from './TopMessage';

test('a repeated error shows above whatever has opened since', async () => {
  const screen = await render(
    <>
      <TopMessage />
      <div popover="manual" style={{ width: '100vw', height: '100vh' }} />
    </>,
  );
  const close = screen.getByRole('button', { name: 'Close' });
  setError('Not saved.', 'Disk full');
  await expect.element(close).toBeVisible();
  screen.container.querySelector<HTMLElement>('[style]')?.showPopover();
  setError('Not saved.', 'Disk full');
  await close.click();
  await expect.element(close).not.toBeInTheDocument();
});

test('technical details are folded away', async () => {
  const screen = await render(<TopMessage />);
  const output = Array.from({ length: 40 }, (_, index) => `line ${index}`).join('\n');
  setError('The video was not exported.', withDetails('The disk is full.', output));
  const details = screen.getByText('line 39');
  await expect.element(details).not.toBeVisible();
  await screen.getByText('Show details').click();
  await expect.element(details).toBeVisible();
  const error = screen.getByRole('alert');
  expect(error.element().clientHeight).toBeLessThan(250);
  await screen.getByRole('button', { name: 'Close' }).click();
});

test('operations that failed alike show one message, until all have succeeded', async () => {
  const screen = await render(<TopMessage />);
  const failBoth = () => {
    for (const key of ['edits', 'copy']) setError('Not saved.', 'Disk full', { key });
  };
  const messages = screen.getByRole('alert');
  failBoth();
  await expect.element(messages).toHaveTextContent('Not saved. Disk full');
  dismissError('copy');
  await expect.element(messages).toBeVisible();
  dismissError('edits');
  await expect.element(messages).not.toBeInTheDocument();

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
  const free = topOfPage();
  setError('Not saved.');
  setError('Not exported.');
  const last = screen.getByRole('alert').last();
  await expect.element(last).toBeVisible();
  await expect
    .poll(() => topOfPage() - last.element().getBoundingClientRect().bottom)
    .toBeCloseTo(0, 0);

  await screen.getByRole('button', { name: 'Close' }).first().click();
  await screen.getByRole('button', { name: 'Close' }).click();
  await expect.poll(topOfPage).toBe(free);
});

test('errors push a dialog down, too', async () => {
  const screen = await render(
    <>
      <Modal scrimClassName="p-0" className="h-full" />
      <TopMessage />
    </>,
  );
  setError('Not saved.');
  const error = screen.getByRole('alert');
  await expect.element(error).toBeVisible();
  const topOfDialog = () => screen.getByRole('dialog').element().getBoundingClientRect().top;
  await expect
    .poll(() => topOfDialog() - error.element().getBoundingClientRect().bottom)
    .toBeGreaterThanOrEqual(0);
  await screen.getByRole('button', { name: 'Close' }).click();
  await expect.poll(topOfDialog).toBe(32);
});

test.each([false, true])(
  'a short message stays in the title bar; persistent: %s',
  async (persistent) => {
    await page.viewport(1111, 889);
    const screen = await render(<TopMessage />);
    const message = 'Blur has been applied to 12 additional images.';
    setTopNotification({ type: 'success', message, persistent });
    const notice = screen.getByRole('status');
    await expect.element(notice).toHaveTextContent(message);
    expect(notice.element().getBoundingClientRect().bottom).toBeLessThanOrEqual(32);
  },
);
