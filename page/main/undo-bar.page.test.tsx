import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { useAi } from '#page/editor/ai/state';
import { UndoBar } from '#page/editor/ai/UndoBar';
import { pretendOpen } from '#page/guides/testing/open-guide';
import { noGuide } from '#page/hub/guide-state';
import { setError, setTopNotification } from '#page/hub/messages';
import { changeHub, currentHub } from '#page/hub/store';
import { setLanguage } from '#page/ui/text/translation';
import { TopMessage } from './errors/TopMessage';

test('the undo bar hides the top message but no error, and goes with its guide', async () => {
  setLanguage('en');
  pretendOpen(sampleGuide());
  changeHub({ guideUndoState: sampleGuide() });
  setTopNotification({ message: 'Working', type: 'processing', persistent: true });
  setError('Broken');
  await render(
    <>
      <UndoBar />
      <TopMessage />
    </>,
  );
  const undo = page.getByRole('button', { name: 'Undo' });
  await expect.element(undo).toBeVisible();
  await expect.element(page.getByText('Broken')).toBeVisible();
  await expect.element(page.getByText('Working')).not.toBeInTheDocument();

  // Undo would take away the texts that are being translated.
  const guideId = currentHub().currentGuide?.id ?? '';
  const running = [{ task: 'translation', guideId, ended: Promise.resolve() }] as const;
  useAi.setState({ running });
  await expect.element(undo).not.toBeInTheDocument();
  useAi.setState({ running: [] });
  await expect.element(undo).toBeVisible();

  changeHub(noGuide);
  await expect.element(page.getByText('Working')).toBeVisible();
  await expect.element(undo).not.toBeInTheDocument();
});
