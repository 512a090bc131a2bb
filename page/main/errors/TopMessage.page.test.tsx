import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { setError } from '#page/hub/messages';
import { TopMessage } from './TopMessage';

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
