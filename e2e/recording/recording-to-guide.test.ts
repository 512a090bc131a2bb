/*
 * Records a click on each of sixteen buttons, and checks the guide that the recording turns into.
 * `recordButtons` does this for both tests and verifies marks and pictures, which do not depend on
 * the AI. The tests differ in who names the steps: the embedded service, or a scripted one whose
 * requests are inspected.
 */
import { expect, onTestFinished, test } from 'vitest';
import type { Point } from '#model/geometry';
import type { Guide } from '#model/guide/guide';
import { startScriptedAi } from '#standin/ai/service';
import type { Program } from '../support/driver';
import { Fields } from '../support/fields';
import { startSignedIn } from '../support/fixture';
import { clickAsPerson, finishRecording, startRecording, waitForSteps } from '../support/recorder';

const labels = `Open Save Print Export Import Rename Delete Share
  Search Settings Update Archive Refresh Upload Download Close`.split(/\s+/);
const button = { width: 200, height: 56 };
/**
 * Four buttons to a row: index 5 is the second in the second row, at x 80 + 320 = 400 and y 60 +
 * 150 = 210.
 */
const cornerOf = (index: number) => ({
  x: 80 + (index % 4) * 320,
  y: 60 + Math.floor(index / 4) * 150,
});
const buttons = labels.map((label, index) => {
  const { x, y } = cornerOf(index);
  const box = `left: ${x}px; top: ${y}px; width: ${button.width}px; height: ${button.height}px`;
  return `<button style="position: fixed; ${box}; font: 18px sans-serif">${label}</button>`;
});

const fakeMicrophone = { STANDIN_FLAGS: '--use-fake-device-for-media-stream' };

/** Records a click on each button, with sound and AI, and checks that each step's mark lies where its click was. */
async function recordButtons(program: Program): Promise<Guide> {
  const fields = await Fields.open(program.display, buttons.join(''));
  onTestFinished(fields.close);
  const recorder = await startRecording(program, 'screen:', [
    'Artificial Intelligence',
    'Microphone',
  ]);
  await fields.waitUntilShown(5, false);
  const places = labels.map((_, index): Point => {
    const { x, y } = cornerOf(index);
    return {
      x: fields.area.x + x + button.width / 2,
      y: fields.area.y + y + button.height / 2,
    };
  });
  for (const [index, place] of places.entries()) {
    await clickAsPerson(program, place);
    // Waiting for each step keeps the clicks apart, so step and button share their index.
    await waitForSteps(recorder, index + 1);
  }
  const guide = await finishRecording(program);
  // A click point is a fraction of the screen: 0.25 across becomes 480 of 1920. A missing one
  // turns into 0, 0, where no button has its centre.
  const marks = guide.steps.map(({ clickPoint }) => ({
    x: Math.round((clickPoint?.x ?? 0) * 1920),
    y: Math.round((clickPoint?.y ?? 0) * 1080),
  }));
  expect(marks).toEqual(places);
  expect(guide.steps.map(({ frameIndex }) => frameIndex)).toEqual([...labels.keys()]);
  return guide;
}

test('on a new installation, the embedded service names each step after its button', async () => {
  const { program, page } = await startSignedIn({ env: fakeMicrophone });
  const guide = await recordButtons(program);
  expect(guide.steps.map(({ title }) => title)).toEqual(labels.map((label) => `Click “${label}”`));
  await page.getByText('Click “Open”').first().waitFor();
});

test('an AI service gets the pictures in two requests, each with the transcript', async () => {
  // Has to run before the program starts, which learns of it through the environment.
  const ai = await startScriptedAi();
  onTestFinished(ai.close);
  const { program } = await startSignedIn({ env: { ...ai.env, ...fakeMicrophone } });
  const guide = await recordButtons(program);

  const transcript = 'AI transcript in en-GB';
  // Sixteen pictures are split into 15 and 1, and only the first part is marked as such. The list
  // must have exactly these three requests, the transcript first.
  expect(ai.requests).toMatchObject([
    { action: 'generateTranscriptFromAudio' },
    {
      payload: { frames: expect.objectContaining({ length: 15 }), transcript, isFirstChunk: true },
    },
    {
      payload: { frames: expect.objectContaining({ length: 1 }), transcript, isFirstChunk: false },
    },
  ]);
  expect(guide.title).toBe('AI guide');
  // The scripted titles count from 1 in each request, so the sixteenth step is "AI step 1". This
  // shows that the second answer was added after the first.
  expect(guide.steps.slice(-2).map(({ title }) => title)).toEqual(['AI step 15', 'AI step 1']);
});
