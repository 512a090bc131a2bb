import { expect, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { closeEditBoxes } from '#page/guides/edit-boxes';
import { handleBackToLibrary } from '#page/guides/library';
import { changeHub, currentHub } from '#page/hub/store';
import { transcribeAudio } from '#page/outside/ai/transcription';
import { recordMicrophone } from '#page/richtext/dictation/microphone';
import { plainText } from '#page/ui/text/plain-text';
import { openSteps, renderEditor, stepNamed } from './testing/render-editor';

vi.mock('#page/outside/ai/transcription', { spy: true });
vi.mock('#page/richtext/dictation/microphone', { spy: true });

const button = (name: string) => page.getByRole('button', { name, exact: true });
const save = button('Save');
const status = page.getByRole('status');

const press = (name: string | RegExp) => page.getByRole('button', { name }).first().click();

/** Opens the guide and one of its boxes, and starts to dictate. The test ends the transcription. */
async function dictate(openBox = () => press('Edit step'), text = '') {
  await page.viewport(1000, 800);
  const screen = await renderEditor({ steps: [stepNamed('A', { description: text })] });
  const transcription = Promise.withResolvers<string>();
  const finish = async () => new File(['sound'], 'dictation.webm');
  vi.mocked(recordMicrophone).mockResolvedValue({ finish });
  vi.mocked(transcribeAudio).mockReturnValue(transcription.promise);
  await openBox();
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

test('after a dictation, the next letter goes on behind its words, wherever it was started from', async () => {
  const { transcription } = await dictate();
  await stop();
  transcription.resolve('Spoken');
  await expect.element(save).toBeEnabled();
  await userEvent.keyboard('!');
  const { editStepTitle, editStepDescription } = currentHub();
  expect([editStepTitle, plainText(editStepDescription)]).toEqual(['A', 'Spoken !']);
});

const stepTitle = page.getByRole('textbox', { name: 'Title', exact: true });
const description = page.getByRole('textbox', { name: 'Description' });

test.each([
  ["step's title", stepTitle, ', then ', 'A, then B', 'Spoken'],
  ["guide's title", page.getByTitle('Edit title'), ', then ', 'Print a page, then B', 'Spoken'],
  ['same text', description, ', then ', 'A', 'Spoken , then B'],
  ['same text, after Tab,', description, '{Tab}, then ', 'A', 'Spoken , then B'],
  ['same text, a space so far,', description, ' ', 'A', 'Spoken B'],
])(
  'who types in the %s when the dictated words arrive goes on there',
  async (_where, field, typed, title, text) => {
    const { transcription } = await dictate();
    await stop();
    await field.click();
    await userEvent.keyboard(`{End}${typed}`);
    transcription.resolve('Spoken');
    await expect.element(save).toBeEnabled();
    await userEvent.keyboard('B');
    const { editStepTitle, editStepDescription, typedTitle } = currentHub();
    expect([typedTitle ?? editStepTitle, plainText(editStepDescription)]).toEqual([title, text]);
  },
);

test('dictated words wait for the end of a letter or word that is being composed', async () => {
  const { transcription } = await dictate();
  await stop();
  await stepTitle.click();
  const compose = (text: string) =>
    cdp().send('Input.imeSetComposition', { text, selectionStart: 1, selectionEnd: 1 });
  await compose('´');
  transcription.resolve('Spoken');
  await new Promise((resolve) => setTimeout(resolve, 100));
  await cdp().send('Input.insertText', { text: 'é' });
  await expect.element(save).toBeEnabled();
  const { editStepTitle, editStepDescription } = currentHub();
  expect([editStepTitle, plainText(editStepDescription)]).toEqual(['Aé', 'Spoken']);
});

test('dictated words go where they were started, and leave what is selected by then', async () => {
  const { transcription } = await dictate();
  await stop();
  await description.click();
  await userEvent.keyboard('One{Shift>}{Home}{/Shift}');
  await button('Bold').click();
  transcription.resolve('Spoken');
  await expect.element(save).toBeEnabled();
  expect(plainText(currentHub().editStepDescription)).toBe('Spoken One');
});

const pressKeys = (keys: string) => () => userEvent.keyboard(keys);
const goToToolbar = pressKeys('{Shift>}{Tab}{/Shift}');
const makeList = () => button('Bulleted list').click();

test.each([
  ['behind a text that was clicked to open it', 0, goToToolbar, 'Fill the kettle BoilSpoken'],
  ['behind the clicked line if it was made a list', 0, makeList, 'Fill the kettleSpoken Boil'],
  ['to the caret if it was moved since', 0, pressKeys('{Home}'), 'Spoken Fill the kettle Boil'],
  ['to an empty line that was clicked', 1, goToToolbar, 'Fill the kettle Spoken Boil'],
])('dictated words go %s', async (_where, line, act, text) => {
  const { transcription } = await dictate(async () => {
    const lines = page.getByRole('article').getByRole('paragraph');
    await lines.nth(line).click({ position: { x: 30, y: 8 } });
    await expect.element(description).toHaveFocus();
    await act();
  }, '<p>Fill the kettle</p><p>&nbsp;</p><p>Boil</p>');
  await stop();
  transcription.resolve('Spoken');
  await expect.element(save).toBeEnabled();
  expect(plainText(currentHub().editStepDescription)).toBe(text);
});

test('dictated words go to the end of a text that has been replaced meanwhile', async () => {
  const { transcription } = await dictate();
  await stop();
  changeHub({ editStepDescription: '<p>New</p>' });
  transcription.resolve('spoken');
  await expect.element(save).toBeEnabled();
  await userEvent.keyboard('!');
  expect(plainText(currentHub().editStepDescription)).toBe('Newspoken !');
});

test('dictated words leave a prompt alone that is being typed', async () => {
  const { transcription } = await dictate();
  await stop();
  await button('Generate with AI').click();
  await userEvent.keyboard('a');
  transcription.resolve('Spoken');
  await expect.element(save).toBeEnabled();
  await userEvent.keyboard('b');
  await expect.element(page.getByPlaceholder('Write an instruction for AI...')).toHaveValue('ab');
});

test('a double click on the AI button leads from a clicked text into the prompt', async () => {
  await renderEditor({ steps: [stepNamed('A', { description: 'Fill the kettle' })] });
  await page.getByText('Fill the kettle').click();
  await button('Generate with AI').dblClick();
  await userEvent.keyboard('a');
  await expect.element(page.getByPlaceholder('Write an instruction for AI...')).toHaveValue('a');
});

test('Escape closes the menu that is open when the dictated words arrive, not their box', async () => {
  const { transcription } = await dictate();
  await stop();
  await button('Export').click();
  transcription.resolve('Spoken');
  await expect.element(save).toBeEnabled();
  await userEvent.keyboard('{Escape}');
  expect(currentHub().editStepDescription).toContain('Spoken');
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
  const { transcription } = await dictate(() => press(/^No description yet/));
  await stop();
  await page.getByRole('switch').first().click();
  transcription.resolve('Spoken');
  await expect.element(save).not.toBeInTheDocument();
  expect(currentHub().editGuideDescription).toContain('Spoken');
});
