import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { closeEditBoxes } from '#page/guides/edit-boxes';
import { handleBackToLibrary } from '#page/guides/library';
import { currentHub } from '#page/hub/store';
import { transcribeAudio } from '#page/outside/ai/transcription';
import { recordMicrophone } from '#page/richtext/dictation/microphone';
import { openSteps, renderEditor } from './testing/render-editor';

vi.mock('#page/outside/ai/transcription', { spy: true });
vi.mock('#page/richtext/dictation/microphone', { spy: true });

const button = (name: string) => page.getByRole('button', { name, exact: true });
const save = button('Save');
const status = page.getByRole('status');

/** Opens the guide, and starts to dictate into one of its boxes. The test ends the transcription. */
async function dictate(opener: string | RegExp = 'Edit step') {
  await page.viewport(1000, 800);
  const screen = await renderEditor();
  const transcription = Promise.withResolvers<string>();
  const finish = async () => new File(['sound'], 'dictation.webm');
  vi.mocked(recordMicrophone).mockResolvedValue({ finish });
  vi.mocked(transcribeAudio).mockReturnValue(transcription.promise);
  await page.getByRole('button', { name: opener }).first().click();
  await button('Voice Dictation').click();
  await page.getByText('Enhance text with AI').click();
  return { ...screen, transcription };
}

async function stop() {
  await button('Stop').click();
  await expect.element(status).toHaveTextContent('Transcribing...');
}

test('a box is saved only once the dictated words are in it', async () => {
  const { transcription } = await dictate();
  const title = page.getByRole('textbox', { name: 'Title' });
  const pressEnter = async () => {
    await title.click();
    await userEvent.keyboard('{Enter}');
  };
  await expect.element(save).toBeDisabled();
  await pressEnter();
  await stop();
  await expect.element(save).toBeDisabled();
  await pressEnter();
  await expect.element(title).toBeVisible();
  transcription.resolve('Spoken');
  await expect.element(save).toBeEnabled();
  await save.click();
  await expect.poll(() => openSteps()[0]?.description).toContain('Spoken');
});

test.each([
  ['the transcription fails', 'alert'],
  ['the bar is closed', 'closed'],
  ['its dictation is given up to leave the guide', 'discarded'],
] as const)('a box can be saved again when %s', async (_what, end) => {
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  const { transcription } = await dictate();
  await stop();
  if (end === 'alert') transcription.reject(new Error('Offline'));
  if (end === 'closed') await userEvent.keyboard('{Escape}');
  if (end === 'discarded') {
    await userEvent.fill(page.getByRole('textbox', { name: 'Title' }), 'Typed');
    void handleBackToLibrary();
    await button('Discard').click();
    await page.getByRole('alertdialog').getByText('Cancel').click();
  }
  await expect.element(save).toBeEnabled();
  await expect.element(status).not.toBeInTheDocument();
});

test('no dictation is left when its box is closed from elsewhere', async () => {
  await dictate();
  expect(currentHub().dictation).toBeDefined();
  closeEditBoxes();
  await expect.element(status).not.toBeInTheDocument();
  expect(currentHub().dictation).toBeUndefined();
});

test('words that arrive while the editor is covered are there afterwards', async () => {
  const { container, transcription } = await dictate();
  await stop();
  container.inert = true;
  transcription.resolve('Spoken');
  await new Promise((resolve) => setTimeout(resolve, 100));
  container.inert = false;
  await expect.poll(() => currentHub().editStepDescription).toContain('Spoken');
});

test('the box of a description that is switched off stays until the words are in it', async () => {
  const { transcription } = await dictate(/^No description yet/);
  await stop();
  await page.getByRole('switch').first().click();
  transcription.resolve('Spoken');
  await expect.element(save).not.toBeInTheDocument();
  expect(currentHub().editGuideDescription).toContain('Spoken');
});
