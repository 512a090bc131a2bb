import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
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
import { UndoBar } from './UndoBar';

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

async function saveBox(): Promise<void> {
  await button('Save').click();
  // Not "Save", which says "Saving..." while the box is still open.
  await expect.element(button('Cancel')).not.toBeInTheDocument();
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

test('a style goes to the steps by id, and Undo puts back the texts only', async () => {
  const nextRequest = await openGuide();
  const styling = handleStyleChange('formal');
  changeOpenGuide((open) => ({ ...open, steps: [stepNamed('D'), ...deleteStep(open, 'A').steps] }));
  (await nextRequest('changeGuideStyle')).resolve(rewritten('a', 'b', ''));
  await styling;
  expect(titles()).toEqual(['D', 'b', 'C']);

  changeOpenGuide((open) => ({ ...open, driveFileId: 'drive' }));
  handleUndoStyleChange();
  expect(titles()).toEqual(['D', 'B', 'C']);
  expect(guide()).toMatchObject({ title: 'Old', driveFileId: 'drive' });
});

test.each([
  ['changeGuideStyle', () => handleStyleChange('formal')],
  ['translateGuide', () => handleTranslateGuide('fr-FR')],
] as const)(
  '%s leaves what was typed and saved meanwhile, and so does Undo',
  async (operation, run) => {
    const nextRequest = await openGuide();
    const rewriting = run();
    const request = await nextRequest(operation);
    await handleEditStepStart('B');
    await page.getByRole('textbox', { name: 'Title' }).fill('Mine');
    await saveBox();
    request.resolve(rewritten('a', 'b', 'c'));
    await rewriting;
    expect(titles()).toEqual(['a', 'Mine', 'c']);

    handleUndoStyleChange();
    expect(titles()[1]).toBe('Mine');
  },
);

test('Undo keeps what was typed during a change of style, also if it is saved afterwards', async () => {
  const nextRequest = await openGuide();
  const styling = handleStyleChange('formal');
  const request = await nextRequest('changeGuideStyle');
  await handleEditStepStart('B');
  await page.getByRole('textbox', { name: 'Title' }).fill('Mine');
  request.resolve(rewritten('a', 'b', 'c'));
  await styling;
  await saveBox();
  expect(titles()).toEqual(['a', 'Mine', 'c']);
  handleUndoStyleChange();
  expect(titles()).toEqual(['A', 'Mine', 'C']);
});

test('a style and a translation run one after the other, and Undo takes back the texts with their language', async () => {
  const nextRequest = await openGuide({ language: 'en-US' });
  const styling = handleStyleChange('formal');
  const translating = handleTranslateGuide('fr-FR');
  (await nextRequest('changeGuideStyle')).resolve(rewritten('a', 'b', 'c'));
  await styling;
  const request = await nextRequest('translateGuide');
  expect(request.payload).toMatchObject({ guideContent: { steps: [{ title: 'a' }, {}, {}] } });
  request.resolve(rewritten('un', 'deux', 'trois'));
  await translating;
  expect(titles()).toEqual(['un', 'deux', 'trois']);
  expect(guide()?.language).toBe('fr-FR');

  handleUndoStyleChange();
  expect(titles()).toEqual(['a', 'b', 'c']);
  expect(guide()?.language).toBe('en-US');
  handleUndoStyleChange();
  expect(titles()).toEqual(['A', 'B', 'C']);
});

test('each Undo takes back one rewriting, and leaves what the user has done since', async () => {
  const picture = svgPicture();
  const nextRequest = await openGuide({
    language: 'en-US',
    frames: [{ sourceImage: picture, annotations: [] }],
    renderedFrames: [picture],
  });
  await render(<UndoBar />);
  const bar = page.getByRole('status').filter({ has: button('Undo') });
  const choose = async (menu: string, name: string) => {
    await page.getByTitle(menu).click();
    await page.getByRole('menu').getByText(name, { exact: true }).click();
  };
  const correctTitle = async (from: string, to: string) => {
    await page.getByRole('heading', { name: from, exact: true }).click();
    await page.getByRole('textbox', { name: 'Title' }).fill(to);
  };

  await choose('Guide Language', 'Français');
  (await nextRequest('translateGuide')).resolve(rewritten('un', 'deux', 'trois'));
  await expect.element(bar).toHaveTextContent('Translation completed');
  await correctTitle('deux', 'Deux');
  await saveBox();
  await choose('Change Style', 'Switch to formal tone');
  (await nextRequest('changeGuideStyle')).resolve(rewritten('UN', 'DEUX', 'TROIS'));
  await expect.element(bar).toHaveTextContent('Guide style has been updated.');

  await button('Add Step').last().click();
  await page.getByRole('menuitem', { name: 'Add Step' }).click();
  const blurred = svgPicture();
  changeOpenGuide((open) => ({ ...open, renderedFrames: [blurred] }));
  await correctTitle('TROIS', 'Mine');

  await button('Undo').click();
  await expect.element(bar).toHaveTextContent('Translation completed');
  expect(titles()).toEqual(['un', 'Deux', 'trois', 'New Step']);
  await button('Undo').click();
  await expect.element(bar).not.toBeInTheDocument();
  expect(titles()).toEqual(['A', 'Deux', 'C', 'New Step']);
  expect(guide()).toMatchObject({ title: 'Old', language: 'en-US' });
  expect(guide()?.renderedFrames).toEqual([blurred]);
  await saveBox();
  expect(titles()[2]).toBe('Mine');
});

test('Undo brings back no text that was typed during a change of style and then cancelled', async () => {
  const nextRequest = await openGuide();
  const styling = handleStyleChange('formal');
  const request = await nextRequest('changeGuideStyle');
  await handleEditStepStart('B');
  await page.getByRole('textbox', { name: 'Title' }).fill('Cancelled');
  request.resolve(rewritten('a', 'b', 'c'));
  await styling;
  await button('Cancel').click();
  handleUndoStyleChange();
  expect(titles()).toEqual(['A', 'B', 'C']);
});

test('a rewriting that fails or changes nothing leaves the offer to undo the one before', async () => {
  const nextRequest = await openGuide();
  for (const answer of [rewritten('a', 'b', 'c'), 'Sorry', rewritten('a', 'b', 'c')]) {
    const styling = handleStyleChange('formal');
    (await nextRequest('changeGuideStyle')).resolve(answer);
    await styling;
  }
  handleUndoStyleChange();
  expect(titles()).toEqual(['A', 'B', 'C']);
  expect(currentHub().guideUndoState).toBeUndefined();
});

test('German texts of a guide that is marked as English can be translated into English, and back by Undo', async () => {
  const nextRequest = await openGuide({ language: 'en-GB', steps: [stepNamed('Speichern')] });
  await page.getByTitle('Guide Language').click();
  await page.getByRole('menuitemcheckbox', { checked: true }).click();
  (await nextRequest('translateGuide')).resolve(rewritten('Save'));
  await expect.poll(titles).toEqual(['Save']);
  handleUndoStyleChange();
  expect(titles()).toEqual(['Speichern']);
});

test('a description that is asked for during a translation is written afterwards, in its language', async () => {
  const nextRequest = await openGuide({ language: 'en-US' });
  const translating = handleTranslateGuide('fr-FR');
  const translation = await nextRequest('translateGuide');
  const describing = handleGenerateDescriptionForGuide('');
  const texts = { guideTitle: 'Nouveau', guideDescription: 'Texte', steps: [] };
  translation.resolve(JSON.stringify(texts));
  await translating;
  const request = await nextRequest('generateGuideDescription');
  expect(request.payload).toMatchObject({ guide: { title: 'Nouveau' } });
  request.resolve('Description');
  await describing;
  expect(guide()?.description).toContain('Description');
});

test.each([
  ['translateGuide', () => handleTranslateGuide('fr-FR')],
  ['changeGuideStyle', () => handleStyleChange('formal')],
] as const)(
  '%s: nothing else can be asked for that would replace what is typed meanwhile',
  async (operation, run) => {
    const nextRequest = await openGuide({ description: '' });
    const offers = ['Generate title with AI', 'Generate tags with AI', 'generate with AI'];
    const rewriting = run();
    const request = await nextRequest(operation);
    for (const name of offers) await expect.element(button(name)).toBeDisabled();
    await handleEditGuideDescriptionStart();
    const inBox = page.getByTitle('Write the description with AI');
    await expect.element(inBox).toBeDisabled();

    request.resolve(rewritten('a', 'b', 'c'));
    await rewriting;
    await expect.element(inBox).toBeEnabled();
    closeEditBoxes();
    for (const name of offers) await expect.element(button(name)).toBeEnabled();
  },
);

test('an open box shows the translation of what was not edited in it, and Save keeps it', async () => {
  const nextRequest = await openGuide();
  const translating = handleTranslateGuide('fr-FR');
  await handleEditStepStart('A');
  const description = page.getByRole('textbox', { name: 'Description' });
  await description.fill('Mine');
  const steps = [{ title: 'un', description: 'Texte' }];
  (await nextRequest('translateGuide')).resolve(JSON.stringify({ steps }));
  await translating;
  await expect.element(page.getByRole('textbox', { name: 'Title' })).toHaveValue('un');
  await expect.element(description).toHaveTextContent('Mine');
  await saveBox();
  expect(openSteps()[0]).toMatchObject({ title: 'un', description: '<p>Mine</p>' });
});

test('who clicks a description to add to it, just before its translation arrives, types behind that', async () => {
  const steps = [stepNamed('A', { description: '<p>Open the menu</p><p>and wait</p>' })];
  const nextRequest = await openGuide({ steps });
  const translating = handleTranslateGuide('fr-FR');
  const request = await nextRequest('translateGuide');
  await page.getByText('and wait').click();
  const texts = { steps: [{ title: 'un', description: '<p>Ouvrez</p><p>et attendez</p>' }] };
  request.resolve(JSON.stringify(texts));
  await translating;
  await expect.element(page.getByText('et attendez')).toBeVisible();
  await userEvent.keyboard(', puis');
  expect(currentHub().editStepDescription).toBe('<p>Ouvrez</p><p>et attendez, puis</p>');
});

test.each([
  ['generateGuideTitle', handleGenerateTitleForGuide, { title: 'Mine' }, 'New'],
  [
    'generateGuideDescription',
    () => handleGenerateDescriptionForGuide('Text'),
    { description: 'Mine' },
    '<p>New</p>',
  ],
  ['generateTagsForGuide', handleGenerateTagsForGuide, { tags: ['Mine'] }, ['new']],
] as const)('%s leaves what was edited meanwhile', async (operation, run, edit, answer) => {
  const nextRequest = await openGuide();
  const writing = run();
  const request = await nextRequest(operation);
  changeOpenGuide((open) => ({ ...open, ...edit }));
  request.resolve(answer);
  await writing;
  expect(guide()).toMatchObject(edit);
});

test.each([
  ['Edit title', 'generateGuideTitle', handleGenerateTitleForGuide, (text: string) => text],
  ['Edit tags', 'generateTagsForGuide', handleGenerateTagsForGuide, (text: string) => [text]],
] as const)(
  '%s: an answer replaces what the open box shows, but not what is typed in it',
  async (opener, operation, run, answerWith) => {
    const nextRequest = await openGuide();
    const box = page.getByRole('textbox', { name: /^(Edit title|Tags)$/ });
    await page.getByTitle(opener).click();
    const writing = run();
    (await nextRequest(operation)).resolve(answerWith('New'));
    await writing;
    await expect.element(box).toHaveValue('New');

    const writingAgain = run();
    await box.fill('Mine');
    (await nextRequest(operation)).resolve(answerWith('Newer'));
    await writingAgain;
    await userEvent.keyboard('{Enter}');
    await expect.element(page.getByTitle(opener)).toHaveTextContent('Mine');
  },
);

test('a translation that changes only the language is not lost, and neither is its Undo', async () => {
  const nextRequest = await openGuide({ language: 'es-ES' });
  const stored = () => getGuideById(guide()?.id ?? '');
  const translating = handleTranslateGuide('es-MX');
  (await nextRequest('translateGuide')).resolve('{}');
  await translating;
  expect(await stored()).toMatchObject({ language: 'es-MX' });
  handleUndoStyleChange();
  await expect.poll(stored).toMatchObject({ language: 'es-ES' });
});

test('a description reaches the open box, where Cancel takes it back; the link writes into the guide', async () => {
  const nextRequest = await openGuide({ description: '' });
  const box = page.getByLabelText('Description', { exact: true });
  await page.getByRole('button', { name: 'No description yet' }).click();
  await page.getByTitle('Write the description with AI').click();
  (await nextRequest('generateGuideDescription')).resolve('<p>Boxed</p>');
  await expect.element(box).toHaveTextContent('Boxed');

  await page.getByTitle('Write the description with AI').click();
  await box.fill('Typed meanwhile');
  (await nextRequest('generateGuideDescription')).resolve('<p>Late</p>');
  await expect.poll(() => useAi.getState().running).toEqual([]);
  await expect.element(box).toHaveTextContent('Typed meanwhile');
  await button('Cancel').click();

  await button('generate with AI').click();
  (await nextRequest('generateGuideDescription')).resolve('<p>Kept</p>');
  await expect.poll(() => guide()?.description).toBe('<p>Kept</p>');
});

test('Ctrl+Z brings back what was typed in the box before its description was written, and so on', async () => {
  const old = '<h2>Water</h2><ul><li>Open the <b>tap</b></li></ul><p><img src="data:,">slowly</p>';
  const nextRequest = await openGuide({ description: old });
  const text = () => currentHub().editGuideDescription;
  await handleEditGuideDescriptionStart();
  await userEvent.keyboard(', then wait');
  const typed = text();
  await page.getByTitle('Write the description with AI').click();
  (await nextRequest('generateGuideDescription')).resolve('<h3>New</h3><p>Text</p>');
  await expect.poll(text).toBe('<h3>New</h3><p>Text</p><img src="data:,">');
  await userEvent.keyboard('{Control>}z{/Control}');
  expect(text()).toBe(typed);
  await userEvent.keyboard('!');
  expect(text()).toBe(typed.replace('wait', 'wait!'));
  await userEvent.keyboard('{Control>}zz{/Control}');
  expect(text()).toBe(old);
});

test('a description for the open box leaves alone who types a title, also while it is hidden', async () => {
  const nextRequest = await openGuide();
  await handleEditGuideDescriptionStart();
  for (const answer of ['<p>Shown</p>', '<p>Hidden</p>']) {
    await page.getByTitle('Write the description with AI').click();
    const request = await nextRequest('generateGuideDescription');
    if (answer.includes('Hidden')) await page.getByTitle('Show description in export').click();
    await page.getByTitle('Edit title').click();
    await userEvent.keyboard('{End} and');
    request.resolve(answer);
    await expect.poll(() => currentHub().editGuideDescription).toBe(answer);
    await userEvent.keyboard(' new{Enter}');
  }
  expect(guide()?.title).toBe('Old and new and new');
});

test('a description for the open box leaves the keys to who has scrolled past it', async () => {
  const steps = [stepNamed('A', { description: '<p>Line</p>'.repeat(99) })];
  const nextRequest = await openGuide({ steps });
  await handleEditGuideDescriptionStart();
  await page.getByTitle('Write the description with AI').click();
  const request = await nextRequest('generateGuideDescription');
  scrollTo(0, 2000);
  request.resolve('<p>New</p>');
  await expect.poll(() => currentHub().editGuideDescription).toBe('<p>New</p>');
  expect(document.activeElement).toBe(document.body);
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
  await saveBox();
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
