/*
 * Tries the AI writing aids against a scripted service that gives predictable answers. One test
 * changes a step's style, undoes it, translates the guide and dictates text from a simulated
 * microphone, then checks the audio sent and the guide stored. The other holds back an answer,
 * scrolls the page, and checks that the text arriving in the open box does not shift the view. The
 * service starts before the program in both, since its environment is passed along.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { membersOf } from '#model/json';
import { GENERATED_IMAGE } from '#standin/ai/answers';
import { startScriptedAi } from '#standin/ai/service';
import { recordedSteps, startSignedIn } from '../support/fixture';

/** Chromium flags for a microphone that plays a stereo tone at 48 kHz. */
function fakeMicrophone(): string {
  const folder = mkdtempSync(join(tmpdir(), 'microphone-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const file = join(folder, 'tone.wav');
  const tone = 'sine=frequency=440:beep_factor=4:duration=5:sample_rate=48000';
  // The tone has two channels at 48 kHz, unlike the one channel at 16 kHz expected later, so the
  // check there proves a conversion.
  execFileSync('ffmpeg', ['-v', 'error', '-f', 'lavfi', '-i', tone, '-ac', '2', file]);
  return `--use-fake-device-for-media-stream --use-file-for-fake-audio-capture=${file}`;
}

test('a style is undone, a translation is kept, and dictation reaches a step', async () => {
  const ai = await startScriptedAi();
  onTestFinished(ai.close);
  const { program, page, openGuide, storedGuide } = await startSignedIn({
    env: { ...ai.env, STANDIN_FLAGS: fakeMicrophone() },
    guides: [{ title: 'Tea', steps: [{ title: 'Boil', description: '' }] }],
  });
  const click = (name: string) => program.click(page.getByRole('button', { name, exact: true }));
  const heading = (name: string) => page.getByRole('heading', { name, exact: true }).waitFor();
  await openGuide('Tea');

  await click('Change Style');
  await program.click(page.getByRole('menuitem', { name: 'Switch to formal tone' }));
  await heading('AI formal: Boil');
  await click('Undo');
  // The plain title must be back before the translation starts, or that would work on the formal
  // text.
  await heading('Boil');
  await program.click(page.getByTitle('Guide Language'));
  await program.click(page.getByRole('menuitemcheckbox', { name: 'Galego' }));
  await heading('AI gl-ES: Boil');

  await click('Edit step');
  await click('Voice Dictation');
  // The bar's glow shows that sound is arriving.
  await page.locator('[style*="--level: 0."]').waitFor();
  // Recording stops only after a level such as 0.3 was seen, so the audio is not empty. A bare 0
  // would not match the selector above.
  await click('Stop');
  await page.getByText('AI improved: AI transcript in en').waitFor();
  const sent = ai.requests.find(({ action }) => action === 'generateTranscriptFromAudio');
  const wav = Buffer.from(String(membersOf(sent?.payload.file).bufferData), 'base64');
  // In the header of this WAV file the channel count is a 16-bit number at byte 22 and the sample
  // rate a 32-bit one at byte 24, both little-endian.
  expect({ channels: wav.readUInt16LE(22), rate: wav.readUInt32LE(24) }).toEqual({
    channels: 1,
    rate: 16_000,
  });

  await click('Save');
  // The guide was given no id, and is found as guide_1. Its language must have changed along with
  // the text.
  await expect
    .poll(() => storedGuide('guide_1'))
    .toMatchObject({
      language: 'gl-ES',
      steps: [{ description: expect.stringContaining('AI improved') }],
    });
});

test('a description arrives in its open box without moving the view', async () => {
  const ai = await startScriptedAi();
  onTestFinished(ai.close);
  // Holds the answer back until release is called, which leaves time to scroll.
  ai.script('slow', { action: 'generateGuideDescription' });
  // The picture and eight paragraphs make the box tall enough for its top to be scrolled out of
  // view.
  const description = `<p>Mine</p><img src="${GENERATED_IMAGE}" width="500" height="300">${'<p>More</p>'.repeat(8)}`;
  const { program, page, openGuide } = await startSignedIn({
    env: ai.env,
    guides: [{ title: 'Tea', description, steps: recordedSteps(4) }],
  });
  await openGuide('Tea');
  await program.click(page.getByText('Mine').filter({ visible: true }));
  await program.click(page.getByTitle('Write the description with AI'));
  await expect.poll(() => ai.requests.length).toBe(1);
  const box = page.getByRole('textbox', { name: 'Description', exact: true });
  // Only its end is in view.
  await box.evaluate((element) => {
    // Puts the bottom edge 300 pixels below the top of the window: with the edge at 900, the view
    // scrolls by 600.
    element.closest('main')?.scrollBy(0, element.getBoundingClientRect().bottom - 300);
  });
  const top = () => box.evaluate((element) => Math.round(element.getBoundingClientRect().top));
  const before = await top();
  // The position has to be measured before the answer is let go, as the new text changes the
  // height of the box.
  ai.release();
  await box.getByText('AI description of Tea').waitFor();
  expect(await top()).toBe(before);
});
