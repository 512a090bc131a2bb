import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { Guide } from '#model/guide/guide';
import { deleteStep } from '#model/guide/steps/steps';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import {
  closeEditBoxes,
  handleEditGuideDescriptionStart,
  handleEditStepStart,
} from '#page/guides/edit-boxes';
import { changeOpenGuide } from '#page/guides/open-guide';
import { getGuideById } from '#page/guides/store';
import { pretendOpen } from '#page/guides/testing/open-guide';
import { currentHub } from '#page/hub/store';
import { holdAiRequests } from '#page/outside/ai/testing/held-ai';
import { languageLoaded, setLanguage } from '#page/ui/text/translation';
import { GENERATED_IMAGE, SCRIPT_MARKUP } from '#standin/ai/answers';
import { showImageOptions } from '../picture/actions';
import { openSteps, renderEditor, stepNamed, svgPicture } from '../testing/render-editor';
import {
  handleGenerateDescriptionForGuide,
  handleGenerateTagsForGuide,
  handleGenerateTitleForGuide,
} from './header-texts';
import { handleStyleChange, handleTranslateGuide, handleUndoStyleChange } from './rewrite';
import { useAi } from './state';

vi.mock('#page/outside/cloud/accounts/accounts', { spy: true });

const button = (name: string) => page.getByRole('button', { name, exact: true });
const guide = () => currentHub().currentGuide;
const titles = () => openSteps().map(({ title }) => title);
const errors = () => currentHub().topErrors.map(({ message }) => message);
const rewritten = (...stepTitles: string[]) =>
  JSON.stringify({ guideTitle: 'New', steps: stepTitles.map((title) => ({ title })) });

async function openGuide(changes: Partial<Guide> = {}) {
  await renderEditor({ title: 'Old', description: 'Text', tags: ['Tag'], ...changes });
  return holdAiRequests();
}

const tasks = [
  ['generateGuideTitle', handleGenerateTitleForGuide, 'New', ' '],
  ['generateGuideDescription', () => handleGenerateDescriptionForGuide(''), 'New', '<p></p>'],
  ['generateTagsForGuide', handleGenerateTagsForGuide, ['new'], []],
  ['translateGuide', () => handleTranslateGuide('fr-FR'), rewritten(), ''],
  ['changeGuideStyle', () => handleStyleChange('formal'), rewritten(), 'Sorry'],
] as const;

test.each(tasks)(
  '%s: an empty answer fails until the next try, and a late one changes no other guide',
  async (operation, run, answer, empty) => {
    const nextRequest = await openGuide();
    const before = guide();
    const failing = run();
    (await nextRequest(operation)).resolve(empty);
    await failing;
    expect(guide()).toBe(before);
    expect(errors()).toEqual([expect.stringContaining('usable answer')]);
    expect([useAi.getState().running, currentHub().guideUndoState]).toEqual([[], undefined]);

    const late = run();
    expect(errors()).toEqual([]);
    const other = sampleGuide({ id: 'other' });
    pretendOpen(other);
    const { guides } = currentHub();
    (await nextRequest(operation)).resolve(answer);
    await late;
    expect(guide()).toBe(other);
    expect(currentHub().guides).toBe(guides);
    expect(currentHub().guideUndoState).toBeUndefined();
  },
);

test('written tags replace the old ones, without blanks and repeats', async () => {
  const nextRequest = await openGuide();
  await button('Generate tags with AI').click();
  (await nextRequest('generateTagsForGuide')).resolve(['TEA', ' ', 'tea', 'milk']);
  await expect.poll(() => guide()?.tags).toEqual(['Tea', 'Milk']);
});

test('a style goes to the steps by id, and Undo puts back the content only', async () => {
  const nextRequest = await openGuide();
  const styling = handleStyleChange('formal');
  changeOpenGuide((open) => ({ ...open, steps: [stepNamed('D'), ...deleteStep(open, 'A').steps] }));
  (await nextRequest('changeGuideStyle')).resolve(rewritten('a', 'b', ''));
  await styling;
  expect(titles()).toEqual(['D', 'b', 'C']);

  changeOpenGuide((open) => ({ ...open, driveFileId: 'drive' }));
  handleUndoStyleChange();
  expect(titles()).toEqual(['A', 'B', 'C']);
  expect(guide()).toMatchObject({ title: 'Old', driveFileId: 'drive' });
});

test('a translation that changes only the language is not lost', async () => {
  const nextRequest = await openGuide();
  const translating = handleTranslateGuide('es-MX');
  (await nextRequest('translateGuide')).resolve('{}');
  await translating;
  expect(await getGuideById(guide()?.id ?? '')).toMatchObject({ language: 'es-MX' });
});

test('a description reaches the open box, where Cancel takes it back; the link writes into the guide', async () => {
  const nextRequest = await openGuide({ description: '' });
  await page.getByRole('button', { name: 'No description yet' }).click();
  await page.getByTitle('Write the description with AI').click();
  (await nextRequest('generateGuideDescription')).resolve('<p>Boxed</p>');
  await expect
    .element(page.getByLabelText('Description', { exact: true }))
    .toHaveTextContent('Boxed');
  await button('Cancel').click();

  await button('generate with AI').click();
  (await nextRequest('generateGuideDescription')).resolve('<p>Kept</p>');
  await expect.poll(() => guide()?.description).toBe('<p>Kept</p>');
});

test('Cancel ends the request for a description; Save does not, and the old pictures stay', async () => {
  const picture = '<img src="data:,">';
  const nextRequest = await openGuide({ description: `<p>Old</p>${picture}` });
  const describeInBox = async () => {
    await handleEditGuideDescriptionStart();
    await page.getByTitle('Write the description with AI').click();
    return nextRequest('generateGuideDescription');
  };
  const cancelled = await describeInBox();
  expect(JSON.stringify(cancelled.payload)).not.toContain('img');
  await button('Cancel').click();
  cancelled.resolve('<p>Late</p>');

  const kept = await describeInBox();
  expect(guide()?.description).toBe(`<p>Old</p>${picture}`);
  await button('Save').click();
  // Not "Save", which says "Saving..." while the box is still open.
  await expect.element(button('Cancel')).not.toBeInTheDocument();
  kept.resolve('<p>New</p>');
  await expect.poll(() => guide()?.description).toBe(`<p>New</p>${picture}`);
  expect(errors()).toEqual([]);
});

test('Ctrl+G asks for steps, which follow their step although the list has changed', async () => {
  const nextRequest = await openGuide();
  await userEvent.keyboard('{Control>}g{/Control} ');
  await expect.element(button('Generate')).toBeDisabled();
  await userEvent.keyboard('tea');
  await button('Generate').click();
  const request = await nextRequest('generateStepsFromPrompt');
  expect(request.payload).toMatchObject({ prompt: ' tea' });
  await expect.element(page.getByText('AI is analyzing')).toBeVisible();
  changeOpenGuide((open) => ({ ...open, steps: [...deleteStep(open, 'A').steps, stepNamed('D')] }));
  request.resolve(JSON.stringify([{ title: 'x' }, { title: 'y' }]));
  await expect.poll(titles).toEqual(['B', 'C', 'x', 'y', 'D']);
});

test('a prompt that failed is in the form when it opens again', async () => {
  const nextRequest = await openGuide();
  await userEvent.keyboard('{Control>}g{/Control}tea');
  await button('Generate').click();
  (await nextRequest('generateStepsFromPrompt')).reject(new Error('Out of order'));
  await expect.poll(errors).toEqual([expect.stringContaining('Out of order')]);
  await userEvent.keyboard('{Control>}g{/Control}');
  await expect
    .element(page.getByRole('textbox', { name: 'What steps do you need?' }))
    .toHaveValue('tea');
});

test("a failed question about a picture says so, and an answer is added to the step's open box", async () => {
  const picture = svgPicture();
  const nextRequest = await openGuide({
    steps: [stepNamed('A', { description: 'Mine', frameIndex: 0 })],
    frames: [{ sourceImage: picture, annotations: [] }],
    renderedFrames: [picture],
  });
  await handleEditStepStart('A');
  await button('Ask AI about the image').click();
  await userEvent.keyboard('{Escape}');
  await expect.element(button('Ask AI about the image')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await page.getByTitle('Describe this image').click();
  (await nextRequest('askAIAboutImage')).reject(new Error('Out of order'));
  await expect.element(page.getByRole('alert')).toHaveTextContent(/Out of order/);
  await button('Ask').click();
  (await nextRequest('askAIAboutImage')).resolve(`A box${SCRIPT_MARKUP}`);
  const writeText = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue();
  await button('Copy').click();
  expect(writeText).toHaveBeenCalledWith('A box');
  await button('Add to description').click();
  expect(currentHub().editStepDescription).toBe('Mine<br/><br/>A box<img src="x">');
  closeEditBoxes();
  expect(openSteps()[0]?.description).toBe('Mine');
});

test('a picture is asked for with the translated style, and only a readable one can be added', async () => {
  const nextRequest = await openGuide({ frames: [], renderedFrames: [] });
  showImageOptions('B');
  await button('Generate Image with AI').click();
  await userEvent.keyboard('cat');
  await button('Generate Image').click();
  (await nextRequest('generateImageFromPrompt')).resolve('No picture');
  await expect.element(page.getByRole('alert')).toHaveTextContent(/Failed to generate image/);

  setLanguage('es');
  await languageLoaded();
  await page.getByRole('button', { name: 'Acuarela' }).click();
  const mainButton = page.getByRole('dialog').getByRole('button').last();
  await mainButton.click();
  const request = await nextRequest('generateImageFromPrompt');
  expect(request.payload).toEqual({ prompt: 'cat', style: 'Acuarela' });
  await userEvent.keyboard('{Escape}');
  request.resolve(GENERATED_IMAGE);
  await mainButton.click();
  expect(guide()?.frames).toHaveLength(1);
  expect(openSteps()[1]?.frameIndex).toBe(0);
});
