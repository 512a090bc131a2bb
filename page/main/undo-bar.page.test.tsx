/*
 * Checks the undo bar in a real browser against the shared hub state. The fixtures form a chain of
 * two rewritings, a translation and then a change of style, and each test starts with the guide as
 * the second one left it. Undo has to walk that chain back one link for each deliberate click, and
 * the bar has to give way to a running translation and to a closed guide.
 */
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { useAi } from '#page/editor/ai/state';
import { UndoBar } from '#page/editor/ai/UndoBar';
import { pretendOpen } from '#page/guides/testing/open-guide';
import { noGuide, type Rewriting } from '#page/hub/guide-state';
import { setError, setTopNotification } from '#page/hub/messages';
import { changeHub, currentHub } from '#page/hub/store';
import { setLanguage } from '#page/ui/text/translation';
import { ignoreSecondClicks } from './double-clicks';
import { TopMessage } from './errors/TopMessage';

const original = sampleGuide({ title: 'Tea', language: 'en-US' });
const translated = { ...original, title: 'Té', language: 'es-ES' };
const restyled = { ...translated, title: 'El té' };
const translation: Rewriting = {
  task: 'translation',
  before: original,
  after: translated,
  earlier: undefined,
};
/**
 * Its `before` is the `after` of the translation, and `earlier` links back to it. So undoing goes
 * from "El té" to "Té" and then to "Tea".
 */
const style: Rewriting = {
  task: 'style',
  before: translated,
  after: restyled,
  earlier: translation,
};

beforeEach(() => {
  setLanguage('en');
  pretendOpen(restyled);
  changeHub({ guideUndoState: style });
});

test('a double click on Undo takes back only the last rewriting', async () => {
  // `ignoreSecondClicks` returns its own removal, which runs even when the test fails.
  onTestFinished(ignoreSecondClicks());
  await render(<UndoBar />);
  const undo = page.getByRole('button', { name: 'Undo' });
  await userEvent.dblClick(undo);
  // Had both clicks counted, the title would already be "Tea".
  expect(currentHub().currentGuide?.title).toBe('Té');
  await undo.click();
  expect(currentHub().currentGuide).toMatchObject({ title: 'Tea', language: 'en-US' });
});

test('the undo bar of a style hides the top message but no error, and goes with its guide', async () => {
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
  // The id has to be that of the open guide, since the bar concerns only this one.
  const running = [{ task: 'translation', guideId, ended: Promise.resolve() }] as const;
  useAi.setState({ running });
  await expect.element(undo).not.toBeInTheDocument();
  useAi.setState({ running: [] });
  await expect.element(undo).toBeVisible();

  // A translation alone leaves room for the top message, so both show.
  changeHub({ guideUndoState: translation });
  await expect.element(page.getByText('Working')).toBeVisible();
  await expect.element(undo).toBeVisible();

  changeHub({ guideUndoState: style });
  await expect.element(page.getByText('Working')).not.toBeInTheDocument();
  changeHub(noGuide);
  await expect.element(page.getByText('Working')).toBeVisible();
  await expect.element(undo).not.toBeInTheDocument();
});
