/*
 * Operates the recorder's own window by its buttons, while clicks elsewhere on the desktop make
 * the steps. `pressIn` ties the presses to one recorder page, and `panelBounds` tells where its
 * window lies. One test goes through deleting, pausing, collapsing and a cancelled close; the
 * other makes storage fail and follows the recording into a saved video.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import type { Program } from '../support/driver';
import { startSignedIn } from '../support/fixture';
import { clickAsPerson, finishRecording, startRecording, waitForSteps } from '../support/recorder';

const desktopPoint = { x: 300, y: 300 };

/**
 * Undefined once no window has the recorder's address, which the last test takes as the sign that
 * the panel has closed.
 */
const panelBounds = async (program: Program) =>
  (await program.windows()).find(({ url }) => url.includes('view=recorder'))?.bounds;

function pressIn(program: Program, recorder: Page) {
  return (name: string) => program.click(recorder.getByRole('button', { name }));
}

test('the panel deletes a step, pauses, collapses, and asks before a close discards the recording', async () => {
  const { program } = await startSignedIn();
  const recorder = await startRecording(program, 'screen:');
  const press = pressIn(program, recorder);
  const compact = await panelBounds(program);
  for (const step of [1, 2]) {
    await clickAsPerson(program, desktopPoint);
    await waitForSteps(recorder, step);
  }
  await press('Delete');
  await press('Yes');
  await waitForSteps(recorder, 1);

  await press('Pause');
  await recorder.getByRole('heading', { name: 'Paused' }).waitFor();
  // Made during the pause, this click must leave no step: after the next one the count is 2, not
  // 3.
  await clickAsPerson(program, desktopPoint);
  await press('Collapse');
  await expect
    .poll(() => panelBounds(program))
    .toEqual({ x: 1775, y: 512, width: 145, height: 56 });
  await press('Resume');
  await recorder.getByRole('button', { name: 'Pause' }).waitFor();
  await clickAsPerson(program, desktopPoint);
  await waitForSteps(recorder, 2);

  await program.closeWindow('view=recorder');
  // The question appears at the bounds that the panel had at the start, and is answered only after
  // that.
  await expect.poll(() => panelBounds(program)).toEqual(compact);
  await press('Cancel');
  expect((await finishRecording(program)).steps).toHaveLength(2);
});

test('a recording that cannot be written to disk is saved as a video with sound, and then discarded', async () => {
  const env = { STANDIN_FLAGS: '--use-fake-device-for-media-stream' };
  const { program } = await startSignedIn({ env });
  const recorder = await startRecording(program, 'screen:', ['Microphone']);
  const press = pressIn(program, recorder);
  // Replaces the method on the prototype, so writes to all object stores of this page fail,
  // whichever code makes them.
  await recorder.evaluate(() => {
    IDBObjectStore.prototype.put = () => {
      throw new DOMException('The disk is full', 'QuotaExceededError');
    };
  });
  for (const step of [1, 2]) {
    await clickAsPerson(program, desktopPoint);
    await waitForSteps(recorder, step);
  }
  await press('Finish');
  await press('Download Video');
  const file = join(program.userData, 'saved.webm');
  await (await program.dialog()).answer(file);
  await expect.poll(() => existsSync(file)).toBe(true);
  const entries = ['-show_entries', 'stream=codec_name', '-of', 'csv=p=0'];
  const codecs = await program.run('ffprobe', '-v', 'error', ...entries, file);
  // Sorted, because the order of sound and picture in the file does not matter.
  expect(codecs.trim().split('\n').toSorted()).toEqual(['opus', 'vp9']);

  await press('Discard and Close');
  await expect.poll(() => panelBounds(program)).toBeUndefined();
});
