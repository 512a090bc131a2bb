import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { listItemOf } from '#model/guide/library/list-item';
import { deleteStep } from '#model/guide/steps/steps';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { addGuide, changeOpenGuide } from '#page/guides/open-guide';
import type { RunningJob } from '#page/hub/jobs/state';
import { changeHub, currentHub } from '#page/hub/store';
import { answerModal } from '#page/ui/testing/modals';
import { openSteps, renderEditor, stepNamed, svgPicture } from '../testing/render-editor';
import { dropStep, isBarIndented } from './drag';

const card = (index: number) => page.getByRole('article').nth(index);
const button = (name: string) => page.getByRole('button', { name, exact: true });
const item = (name: string) => page.getByRole('menuitem', { name });
const titles = () => openSteps().map((step) => step.title);

async function chooseInStepMenu(index: number, name: string) {
  await card(index).getByRole('button', { name: 'More options' }).click();
  await page.getByRole('menuitem', { name, exact: true }).click();
}

beforeEach(() => page.viewport(1111, 889));

test('a drop moves within 50 px to either side, and beyond that only switches the level', () => {
  const guide = sampleGuide({ steps: [stepNamed('A'), stepNamed('B'), stepNamed('C')] });
  const after = (target: string, travel: number) =>
    dropStep(guide, 'B', target, travel)
      .steps.map((step) => (step.isSubStep ? '>' : '') + step.id)
      .join('');
  expect([after('C', 50), after('A', -50), after('B', 0)]).toEqual(['ACB', 'BAC', 'ABC']);
  expect([after('C', 51), after('A', -51), after('B', 51)]).toEqual(['A>BC', 'A>BC', 'A>BC']);

  const { steps } = dropStep(guide, 'B', 'B', 51);
  expect(['A', 'B', 'C'].map((id) => isBarIndented(steps, id, 51))).toEqual([false, true, false]);
});

test.each([10, 400])(
  'a step dropped below the last card goes to the end: %s px aside',
  async (x) => {
    await page.viewport(1111, 1100);
    const { container } = await renderEditor();
    const view = container.firstElementChild as Element;
    const handle = document.querySelector('[draggable="true"]') as Element;
    const targetPosition = {
      x: handle.getBoundingClientRect().x + x,
      y: view.getBoundingClientRect().height - 20,
    };
    await userEvent.dragAndDrop(handle, view, { targetPosition, steps: 5 });
    expect(titles()).toEqual(['B', 'C', 'A']);
  },
);

test('a slot adds a step in its place, whose picture options close on a press outside', async () => {
  await renderEditor();
  await button('Add Step').nth(1).click();
  await item('Add Step').click();
  expect(titles()).toEqual(['A', 'New Step', 'B', 'C']);
  await expect.element(card(1).getByText('Drag and drop an image')).toBeVisible();

  await page.getByRole('heading', { name: 'B', exact: true }).click();
  await expect.element(page.getByText('Drag and drop an image')).not.toBeInTheDocument();
  await expect.element(card(2).getByRole('textbox', { name: 'Title' })).toHaveFocus();
  await button('Cancel').click();
  await expect.element(card(2).getByRole('button', { name: 'Edit step' })).toHaveFocus();
});

test('a click edits a text, and selecting it does not', async () => {
  const description = '<p>Copy me</p>';
  await renderEditor({ description, steps: [stepNamed('A', { description })] });
  const box = page.getByRole('textbox', { name: 'Description' });
  for (const text of page.getByText('Copy me').elements()) {
    getSelection()?.selectAllChildren(text);
    (text as HTMLElement).click();
    await expect.element(box).not.toBeInTheDocument();
    getSelection()?.removeAllRanges();
    await userEvent.click(text);
    await expect.element(box).toBeVisible();
    await button('Cancel').click();
  }
});

test('a step is edited by a click on its title while a part of its text is selected', async () => {
  await renderEditor({ steps: [stepNamed('A', { description: '<p>Copy me</p>' })] });
  getSelection()?.selectAllChildren(page.getByText('Copy me').element());
  await page.getByRole('heading', { name: 'A', exact: true }).click();
  await expect.element(page.getByRole('textbox', { name: 'Title' })).toHaveFocus();
});

test('a click on a description puts the caret there, and Ctrl+A leaves the title alone', async () => {
  await renderEditor({
    steps: [stepNamed('A', { description: '<p>Open the <b>main</b> menu</p>' })],
  });
  const texts = () => [currentHub().editStepTitle, currentHub().editStepDescription];
  await page.getByText('main').click();
  await userEvent.keyboard('!');
  expect(texts()).toEqual(['A', expect.stringMatching(/<b>m\w*!\w*n<\/b> menu/)]);
  await userEvent.keyboard('{Control>}a{/Control}New');
  expect(texts()).toEqual(['A', '<p>New</p>']);
});

test('the description of a new step is clicked while the panel below it closes', async () => {
  await renderEditor();
  await userEvent.keyboard('{Control>}b{/Control}');
  await expect.element(page.getByText('Drag and drop an image')).toBeInViewport();
  await page.getByText('Add your description here.').click();
  await userEvent.keyboard('Typed');
  expect(currentHub().editStepDescription).toBe('<p>Typed</p>');
});

test('a line that is clicked in a long description stays in view', async () => {
  const lines = Array.from({ length: 60 }, (_, index) => `<p>Line ${index}.</p>`);
  await renderEditor({ steps: [stepNamed('A', { description: lines.join('') })] });
  const line = page.getByText('Line 40.');
  line.element().scrollIntoView({ block: 'center' });
  await line.click();
  await expect.element(page.getByRole('textbox', { name: 'Description' })).toHaveFocus();
  await expect.element(line).toBeInViewport({ ratio: 1 });
});

test('Tab leads from the title to the description, and a description without text takes no room', async () => {
  await renderEditor({ steps: [stepNamed('A', { description: '<p><br></p>' })] });
  const height = () => card(0).element().getBoundingClientRect().height;
  const withBlank = height();
  await page.getByRole('heading', { name: 'A', exact: true }).click();
  await expect.element(page.getByRole('textbox', { name: 'Title' })).toHaveFocus();
  await userEvent.keyboard('{Tab}Replace the words');
  await button('Save').click();
  await expect.poll(() => openSteps()[0]?.description).toBe('<p>Replace the words</p>');
  changeOpenGuide((guide) => ({ ...guide, steps: [stepNamed('A', { description: '' })] }));
  await expect.poll(height).toBe(withBlank);
});

/** Types at the end of a list in the open box of a step. */
async function typeInList(keys: string) {
  await renderEditor({ steps: [stepNamed('A', { description: '<ul><li>Milk</li></ul>' })] });
  await button('Edit step').click();
  await page.getByRole('textbox', { name: 'Description' }).click();
  await userEvent.keyboard(`{Control>}{End}{/Control}${keys}`);
}

/** The items, with plain spaces. */
const itemsOf = (html = '') =>
  html
    .split('<li>')
    .map((text) => text.replace(/<.*/, '').replaceAll('&nbsp;', ' '))
    .slice(1);

test.each([
  ['Tab', '{Enter}{Tab}white bread', ['Milk', 'white bread']],
  ['Tab twice', '{Enter}{Tab}{Tab}white bread', ['Milk', 'white bread']],
  ['Shift+Tab', '{Enter}{Shift>}{Tab}{/Shift}white bread', ['Milk', 'white bread']],
  ['Tab and then the space bar', '{Enter}Eggs{Enter}{Tab}  fresh', ['Milk', 'Eggs', '  fresh']],
  ['Tab at the end of a line', ', 1{Tab} litre', ['Milk, 1 litre']],
  ['Tab with a word selected', '{Shift>}{Home}{/Shift}{Tab}, 1 l', ['Milk, 1 l']],
])('who presses %s to indent, and types on, goes on in the text', async (_keys, keys, items) => {
  await typeInList(keys);
  expect(itemsOf(currentHub().editStepDescription)).toEqual(items);
});

test('who presses Tab and Enter is asked before typed text is lost, and only then', async () => {
  await typeInList('{Enter}Eggs{Tab}{Enter}');
  const question = page.getByRole('alertdialog', { name: 'Unsaved changes' });
  await question.getByRole('button', { name: 'Cancel' }).click();
  await userEvent.keyboard('{Enter}');
  await question.getByRole('button', { name: 'Discard' }).click();
  await expect.element(button('Edit step')).toHaveFocus();
  expect(itemsOf(openSteps()[0]?.description)).toEqual(['Milk']);

  await userEvent.keyboard('{Enter}{Tab}{Tab} ');
  await expect.element(button('Edit step')).toHaveFocus();

  await userEvent.keyboard('{Enter}New title{Tab}{Tab} ');
  await expect.element(question).toBeVisible();
  expect(itemsOf(currentHub().editStepDescription)).toEqual(['Milk']);
});

test('Tab, Tab and the space bar save what was typed', async () => {
  await typeInList('{Enter}Eggs{Tab}{Tab} ');
  await expect.element(button('Edit step')).toHaveFocus();
  expect(itemsOf(openSteps()[0]?.description)).toEqual(['Milk', 'Eggs']);
});

test("a letter typed on a button of the link's dialog leaves the text alone", async () => {
  await typeInList('{Shift>}{Home}{/Shift}');
  await button('Insert link').click();
  await userEvent.keyboard('{Tab}x');
  await expect.element(page.getByRole('dialog').getByText('Cancel')).toHaveFocus();
});

test('an edit box that opens at the edge of the window is scrolled into view', async () => {
  await renderEditor({
    steps: ['A', 'B', 'C', 'D', 'E', 'F', 'G', 'H'].map((id) => stepNamed(id)),
  });
  const title = page.getByRole('heading', { name: 'F', exact: true });
  title.element().scrollIntoView({ block: 'end' });
  await title.click();
  await expect.element(button('Save')).toBeInViewport({ ratio: 1 });
});

test('deleting asks with the plain title, and Cancel leaves the menu open', async () => {
  await renderEditor({ steps: [stepNamed('A', { title: '<b>x</b>' }), stepNamed('B')] });
  await chooseInStepMenu(0, 'Delete');
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent('"<b>x</b>"');
  await button('Cancel').click();
  await page.getByRole('menuitem', { name: 'Delete', exact: true }).click();
  // The answer finds the step by its id.
  changeOpenGuide((guide) => ({ ...guide, steps: guide.steps.toReversed() }));
  await button('Yes, delete').click();
  await expect.poll(titles).toEqual(['B']);
  await expect.element(page.getByRole('menu')).not.toBeInTheDocument();
});

test('deleting the selection names its only step, or counts the steps', async () => {
  await renderEditor();
  const question = async (...ids: string[]) => {
    changeHub({ selectedStepIds: ids });
    await button(`Actions (${ids.length})`).click();
    await item('Delete Selected').click();
    return (await answerModal('cancel')).message;
  };
  expect(await question('B')).toContain('the step "B"');
  expect(await question('B', 'C')).toContain('the 2 selected steps');
});

test('the move dialog refuses a position outside the guide', async () => {
  await renderEditor();
  await chooseInStepMenu(1, 'Move step');
  const field = page.getByRole('spinbutton', { name: 'Move from step 2 to step:' });
  for (const position of ['4', '1.5', '', '3']) {
    expect(titles()).toEqual(['A', 'B', 'C']);
    await field.fill(position);
    await userEvent.keyboard('{Enter}');
  }
  expect(titles()).toEqual(['A', 'C', 'B']);
});

test('selection: inverted on free space only, kept by hiding, cleared by numbering', async () => {
  await renderEditor();
  await card(0).getByRole('button', { name: 'Select' }).click();
  await card(0).click({ button: 'right' });
  await expect.element(page.getByRole('menu')).not.toBeInTheDocument();
  await userEvent.click(document.querySelector('#step-A') ?? document.body, {
    button: 'right',
    position: { x: 60, y: 20 },
  });
  await item('Invert selection').click();
  await button('Actions (2)').click();
  await item('Toggle Visibility').click();
  await card(1).getByTitle('Show in export').click();
  expect(openSteps().map((step) => step.hiddenFromExport)).toEqual([undefined, false, true]);
  await button('Actions (2)').click();
  await item('Toggle Numbering').click();
  expect(currentHub().selectedStepIds).toEqual([]);
});

test('shortcuts are off in fields, with Alt or Shift, and under a dialog', async () => {
  await renderEditor({ steps: [] });
  const addStep = '{Control>}b{/Control}';
  await userEvent.keyboard(`{Alt>}${addStep}{/Alt}{Shift>}${addStep}{/Shift}`);
  await page.getByTitle('Edit title').click();
  await userEvent.keyboard(`${addStep}{Escape}{Control>}e{/Control}`);
  await expect.element(page.getByText('No guides found.')).toBeVisible();
  page.getByRole('searchbox').element().blur();
  await userEvent.keyboard(addStep);
  expect(titles()).toEqual([]);
  await button('Close').click();
  await userEvent.keyboard('{Meta>}b{/Meta}');
  expect(titles()).toEqual(['New Step']);
});

test('a guide that embeds the open one is embedded at the end and shown at once', async () => {
  const back = stepNamed('back', {
    title: '',
    stepType: 'embedded_guide',
    embeddedGuideId: 'guide_1',
  });
  const other = sampleGuide({
    id: 'other',
    title: 'Other',
    deletedAt: '2026-01-02',
    steps: [stepNamed('Inner', { hiddenFromExport: true }), back],
  });
  await addGuide(other);
  await renderEditor();
  changeHub({ guides: [sampleGuide(), other].map((guide) => listItemOf(guide)) });
  await userEvent.keyboard('{Control>}e{/Control}');
  await page.getByRole('searchbox').fill('OTH');
  await button('Other 2 steps').click();
  await expect.element(card(3)).toHaveTextContent('4.1Inner4.2');
  await card(3).getByRole('button', { name: 'Other' }).click();
  await expect.element(card(3)).not.toHaveTextContent('Inner');
});

test("a job's waiting card follows its step, and shows in its own guide only", async () => {
  await renderEditor();
  const job = (guideId: string, afterStepId?: string): RunningJob => ({
    id: guideId,
    userId: 'anna',
    title: '',
    holdsOnlyCopy: false,
    cancel() {},
    display: { kind: 'step', guideId, afterStepId },
  });
  changeHub({ jobs: [job('guide_1', 'B'), job('other')] });
  await expect.element(page.getByRole('status')).toHaveAttribute('id', 'intermediate-loader-2');
  changeOpenGuide((guide) => deleteStep(guide, 'A'));
  await expect.element(page.getByRole('status')).toHaveAttribute('id', 'intermediate-loader-1');
});

test('the read-only preview shows everything and offers nothing that changes the guide', async () => {
  await renderEditor({
    description: 'About',
    tags: ['tag'],
    includeIndex: true,
    history: [{ version: 1, user: 'a', timestamp: '2026-01-01', action: 'created' }],
    steps: [
      stepNamed('A', { frameIndex: 0, clickPoint: { x: 0.5, y: 0.5 } }),
      stepNamed('B', { hiddenFromExport: true }),
      stepNamed('C', { frameIndex: 0, youtubeVideoId: 'abcdefghijk' }),
    ],
    renderedFrames: [svgPicture()],
  });
  changeHub({ initialGuideOnOpen: undefined });
  const before = currentHub();
  await expect.element(page.getByText('You are in read-only mode.')).toBeVisible();
  const controls = [...document.querySelectorAll('button:enabled, [draggable="true"], input')];
  expect(controls.filter((control) => !control.closest('.toolbar'))).toEqual([]);
  expect(page.getByRole('button', { name: /Add Steps|More options/ }).elements()).toEqual([]);
  expect(document.querySelectorAll('.click-ripple')).toHaveLength(1);
  const videoSign = page.getByRole('img', { name: 'YouTube', exact: true }).element();
  expect(videoSign.getBoundingClientRect().width).toBe(80);
  await expect.element(page.getByRole('link', { name: '2. C' })).toBeVisible();

  await page.getByText('About').click();
  await page.getByRole('heading', { name: 'A', exact: true }).click();
  await userEvent.keyboard('{Control>}b{/Control}');
  await page.getByText('You are in read-only mode.').click({ button: 'right' });
  expect(currentHub()).toBe(before);
  await expect.element(page.getByRole('menu')).not.toBeInTheDocument();
});
