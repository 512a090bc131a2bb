import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { holdAiRequests } from '#page/outside/ai/testing/held-ai';
import { showAlert } from '#page/ui/overlays/modals';
import { SCRIPT_MARKUP } from '#standin/ai/answers';
import { imageHtml, openEditor } from '../testing/open-editor';

vi.mock('#page/outside/cloud/accounts/accounts', { spy: true });
vi.mock('#page/ui/overlays/modals', { spy: true });

const busy = page.getByText('Processing...');
const field = page.getByPlaceholder('Write an instruction for AI...');

async function startRewrite() {
  const nextRequest = holdAiRequests();
  const editor = await openEditor('<p>One <b>two</b> three four</p>');
  editor.select('wo three');
  await editor.press('Improve');
  return { ...editor, request: await nextRequest('askAIToModifyText') };
}

test('a rewrite replaces its own range, sanitized, leaves a caret that moved on, and can be undone', async () => {
  const { element, request, caretAfter, reported } = await startRewrite();
  expect(request.payload).toEqual({ text: '<b>wo</b> three', modifyAction: 'improve' });
  const place = busy.element().getBoundingClientRect().toJSON() as unknown;
  caretAfter('One');
  await userEvent.keyboard('!');
  expect(busy.element().getBoundingClientRect().toJSON()).toEqual(place);

  request.resolve(`en${SCRIPT_MARKUP}`);
  await expect.element(element).toHaveTextContent('One! ten four');
  expect(reported()).not.toContain('hacked');
  expect(getSelection()?.anchorNode?.textContent).toContain('One!');
  await userEvent.keyboard('{Control>}z{/Control}');
  await expect.element(element).toHaveTextContent('One! two three four');
});

test('a rewrite stays bold, and keeps the pictures that it forgot', async () => {
  const nextRequest = holdAiRequests();
  const { select, press, reported } = await openEditor(`<p>One <b>two ${imageHtml}three</b></p>`);
  select('wo \n\nthr');
  await press('Improve');
  const request = await nextRequest('askAIToModifyText');
  expect(request.payload).toMatchObject({ text: 'wo <img alt="[1]">thr' });
  request.resolve('<p>en</p>');
  await expect.poll(reported).toBe(`<p>One <b>t</b><b>en${imageHtml}</b><b>ee</b></p>`);
});

test('an empty rewrite is a failure, and the text stays', async () => {
  const { request, onChange } = await startRewrite();
  request.resolve('<p> </p>');
  await expect.element(busy).not.toBeInTheDocument();
  expect(showAlert).toHaveBeenLastCalledWith('The AI did not return a usable answer.');
  expect(onChange).not.toHaveBeenCalled();
});

test('a rewrite whose text has gone changes nothing', async () => {
  const { request, onChange, press } = await startRewrite();
  await press('Replace');
  request.resolve('Late');
  await expect.element(busy).not.toBeInTheDocument();
  expect(onChange).not.toHaveBeenCalled();
});

test('a rewrite leaves what was typed in its text meanwhile', async () => {
  const { element, request, caretAfter } = await startRewrite();
  caretAfter(' thr');
  await userEvent.keyboard('!');
  request.resolve('Late');
  await expect.element(busy).not.toBeInTheDocument();
  expect(element).toHaveTextContent('One two thr!ee four');
});

test('a rewrite whose editor has closed does not reach the next one', async () => {
  const { request, screen, onChange } = await startRewrite();
  await screen.unmount();
  const next = await openEditor('<p>Other</p>');
  next.select('Other');
  request.resolve('Late');
  await next.press('Bold');
  expect(next.element.textContent).toBe('Other');
  expect(onChange).not.toHaveBeenCalled();
});

test('the menu follows the selection when the page scrolls', async () => {
  const { select } = await openEditor(`<p>First</p>${'<p>More</p>'.repeat(60)}`);
  select('First');
  const improve = page.getByRole('button', { name: 'Improve' });
  await expect.element(improve).toBeVisible();
  const top = () => improve.element().getBoundingClientRect().top + scrollY;
  const before = top();
  scrollBy(0, 30);
  expect(scrollY).toBeGreaterThan(0);
  await expect.poll(top).toBeCloseTo(before, 0);
  scrollTo(0, 0);
});

test('after a prompt that failed, the text has the focus again', async () => {
  const nextRequest = holdAiRequests();
  const { element, press } = await openEditor('<p>One</p>');
  await press('Generate with AI');
  await userEvent.keyboard('first{Enter}');
  (await nextRequest('askAIForRichText')).reject(new Error('Out of order'));
  await expect.element(field).not.toBeInTheDocument();
  await expect.element(element).toHaveFocus();
});

test.each([
  ['prompt', 'new'],
  ['rewrite', 'new'],
  ['prompt that fails', 'three'],
])(
  'the answer to a %s leaves a field alone in which the user types by then',
  async (kind, text) => {
    const nextRequest = holdAiRequests();
    const { element, press, select } = await openEditor('<p>One two three four</p>');
    select('three');
    const isRewrite = kind === 'rewrite';
    await press(isRewrite ? 'Improve' : 'Generate with AI');
    if (!isRewrite) await userEvent.keyboard('first{Enter}');
    const request = await nextRequest(isRewrite ? 'askAIToModifyText' : 'askAIForRichText');
    const other = document.body.appendChild(document.createElement('input'));
    onTestFinished(() => other.remove());
    const handleBlur = vi.fn();
    other.addEventListener('focusout', handleBlur);
    other.focus();
    if (kind === 'prompt that fails') request.reject(new Error('Out of order'));
    else request.resolve('new');
    await expect.element(page.getByRole('status')).not.toBeInTheDocument();
    expect(element).toHaveTextContent(`One two ${text} four`);
    expect(document.activeElement).toBe(other);
    expect(handleBlur).not.toHaveBeenCalled();
  },
);

test.each([
  ['types', ' three', '<p>OneLate</p><p>answer two three!</p>'],
  ['selects', '{Shift>}{ArrowLeft}{/Shift}', '<p>OneLate</p><p>answer tw!</p>'],
])(
  'an answer of two paragraphs leaves alone who %s behind its place',
  async (_what, keys, text) => {
    const nextRequest = holdAiRequests();
    const { press, caretAfter, reported } = await openEditor('<p>One two</p>');
    caretAfter('One');
    await press('Generate with AI');
    await userEvent.keyboard('first{Enter}');
    const request = await nextRequest('askAIForRichText');
    caretAfter('two');
    await userEvent.keyboard(keys);
    request.resolve('Late\nanswer');
    await expect.poll(reported).toContain('Late');
    await userEvent.keyboard('!');
    expect(reported()).toBe(text);
  },
);

type Editor = Awaited<ReturnType<typeof openEditor>>;

/** Returns the text if a user edits it while an answer is on its way, and types one more letter afterwards. */
async function textAfterLateAnswer(editor: Editor, edit: () => unknown, keys: string) {
  const nextRequest = holdAiRequests();
  await editor.press('Generate with AI');
  await userEvent.keyboard('first{Enter}');
  const request = await nextRequest('askAIForRichText');
  await edit();
  if (keys) await userEvent.keyboard(keys);
  request.resolve('Late**r**');
  await expect.poll(editor.reported).toContain('Late');
  await userEvent.keyboard('?');
  return editor.element.textContent?.replaceAll('\u00a0', ' ');
}

/** On a busy machine, a short pause would else be a long one. */
function slowClock(): void {
  const now = performance.now.bind(performance);
  const start = now();
  const clock = vi.spyOn(performance, 'now');
  clock.mockImplementation(() => start + (now() - start) / 5);
  onTestFinished(() => clock.mockRestore());
}

const cells = '<table><tbody><tr><td></td><td>two</td></tr></tbody></table>';

test.each<[string, string, string, (editor: Editor) => unknown, string, string]>([
  [
    'types before it in the same paragraph',
    '<p>One two three</p>',
    'two',
    ({ caretAfter }) => caretAfter('One'),
    '!',
    'One!? twoLater three',
  ],
  [
    'types a space and a word in front of the space before it',
    '<p>One two</p>',
    'One ',
    ({ caretAfter }) => caretAfter('One'),
    ' and',
    'One and? Latertwo',
  ],
  [
    'types on behind a space',
    '<p>Note:&nbsp;</p>',
    'Note:\u00a0',
    ({ caretAfter }) => caretAfter('Note:\u00a0'),
    'open the ',
    'Note: Lateropen the ?',
  ],
  [
    'corrects the word in front of it, and types on',
    '<p>Press the buton</p>',
    'buton',
    ({ caretAfter }) => caretAfter('buton'),
    '{Backspace}{Backspace}ton and ',
    'Press the button and ?Later',
  ],
  [
    'pauses in the word in front of it, which is being corrected',
    '<p>Press the buton</p>',
    'buton',
    ({ caretAfter }) => {
      caretAfter('buton');
      slowClock();
    },
    '{Backspace}{Backspace}t',
    'Press the butt?Later',
  ],
  [
    'corrects the word in front of it, and waits for some seconds',
    '<p>Press the buton</p>',
    'buton',
    async ({ caretAfter }) => {
      caretAfter('buton');
      await userEvent.keyboard('{Backspace}{Backspace}ton');
      await new Promise((resolve) => setTimeout(resolve, 2500));
    },
    '',
    'Press the buttonLater?',
  ],
  [
    'goes on instead of the full stop in front of it',
    '<p>Open the gate.</p>',
    'gate.',
    ({ caretAfter }) => caretAfter('gate.'),
    '{Backspace}, then wait ',
    'Open the gate, then wait ?Later',
  ],
  [
    'types several words over the one in front of it',
    '<p>Open the gate</p>',
    'gate',
    ({ select }) => select('gate'),
    'large window ',
    'Open the large window ?Later',
  ],
  [
    'types the end of the sentence in front of it anew, and begins another one',
    '<p>Der Bus geht um 9 Uhr.</p>',
    'Uhr.',
    ({ caretAfter }) => caretAfter('Uhr.'),
    `${'{Backspace}'.repeat(6)}11 Uhr. Danach `,
    'Der Bus geht um 11 Uhr.Later Danach ?',
  ],
  [
    'types the end of the sentence in front of it anew, and stops before the last word',
    '<p>Wait for the click.</p>',
    'click.',
    async ({ select }) => {
      select('for the click.');
      await userEvent.keyboard('until the ');
      await new Promise((resolve) => setTimeout(resolve, 2500));
    },
    '',
    'Wait until the ?Later',
  ],
  [
    'types a line without a full stop anew, and stops behind a word',
    '<p>Connect the old printer</p>',
    'printer',
    async ({ select }) => {
      select('Connect the old printer');
      await userEvent.keyboard('Set up');
      await new Promise((resolve) => setTimeout(resolve, 2500));
    },
    '',
    'Set up?Later',
  ],
  [
    'types the end of the sentence in front of it anew, with a correction elsewhere in between',
    '<p>Wait for teh click.</p>',
    'click.',
    async ({ select, caretAfter }) => {
      select('click.');
      await userEvent.keyboard('red');
      select('teh');
      await userEvent.keyboard('the');
      caretAfter('red');
    },
    ' lamp. Then ',
    'Wait for the red lamp.Later Then ?',
  ],
  [
    'types another sentence in place of the one in front of it',
    '<p>Thanks. Call me.</p>',
    'me.',
    ({ select }) => select('Call me.'),
    'Ask Mrs. Jones ',
    'Thanks. Ask Mrs. Jones ?Later',
  ],
  [
    'types over the whole text',
    '<p>Open the gate.</p>',
    'gate.',
    ({ select }) => select('Open the gate.'),
    'Go home ',
    'Go home ?Later',
  ],
  [
    'joins its line with the one above, and parts them again',
    '<p>One</p><p><b>t</b>wo</p>',
    '',
    async ({ element, caretAfter }) => {
      getSelection()?.collapse(element.querySelector('b'));
      await userEvent.keyboard('{Backspace}{Enter}');
      caretAfter('One');
    },
    '!',
    'One!?Latertwo',
  ],
  [
    'types in a new line above the one at whose start it is',
    '<p><b>O</b>ne</p>',
    '',
    ({ element }) => getSelection()?.collapse(element.querySelector('b')),
    '{Enter}{ArrowUp}Two ',
    'Two ?LaterOne',
  ],
  [
    'selects the word behind it',
    '<p>One two</p>',
    'One ',
    ({ select }) => select('two'),
    '',
    'One Later?',
  ],
  [
    'makes a quote of the last line, at whose end it is',
    '<p>One two</p>',
    'two',
    async ({ caretAfter, press }) => {
      caretAfter('One');
      await press('Quote');
    },
    '',
    'One? twoLater',
  ],
  [
    'types behind it in the last cell',
    cells,
    't',
    ({ caretAfter }) => caretAfter('w'),
    '!',
    'tLaterw!?o',
  ],
  [
    'leaves the empty cell in which it is',
    `<p>One</p>${cells}`,
    '',
    ({ caretAfter }) => caretAfter('One'),
    '!',
    'One!?Latertwo',
  ],
])('an answer finds its place if the user %s', async (_what, html, before, edit, keys, text) => {
  const editor = await openEditor(html);
  if (before) editor.caretAfter(before);
  else getSelection()?.collapse(editor.element.querySelector('td, b'));
  expect(await textAfterLateAnswer(editor, () => edit(editor), keys)).toBe(text);
});

test.each<[string, (editor: Editor) => unknown, string, string]>([
  ['types before it', ({ caretAfter }) => caretAfter('One'), '!', 'One!? two, Later'],
  ['types right before it', ({ caretAfter }) => caretAfter(', '), '!', 'One two, !?Later'],
  ['types in it', ({ caretAfter }) => caretAfter('t'), '!', 'One two, Latert!?wo'],
  ['types over it', () => undefined, 'new', 'One two, Laternew?'],
  [
    'deletes it and types the same',
    () => userEvent.keyboard('{Delete}'),
    'two',
    'One two, Latertwo?',
  ],
  [
    'types over it, and then selects the same word elsewhere',
    async ({ select }) => {
      await userEvent.keyboard('new');
      select('two');
    },
    '',
    'One ?, Laternew',
  ],
  [
    'types over it, takes that back and moves on',
    async ({ caretAfter }) => {
      await userEvent.keyboard('n{Control>}z{/Control}');
      caretAfter('One');
    },
    '!',
    'One!? two, Later',
  ],
  [
    'makes it bold and moves on',
    async ({ press, caretAfter }) => {
      await press('Bold');
      caretAfter('One');
    },
    '!',
    'One!? two, Later',
  ],
  [
    'makes a quote of it and moves on',
    async ({ press, caretAfter }) => {
      await press('Quote');
      caretAfter('One');
    },
    '!',
    'One!? two, Later',
  ],
])(
  'an answer for selected text finds its place if the user %s',
  async (_what, edit, keys, text) => {
    const editor = await openEditor('<p>One two, two</p>');
    editor.select('two');
    const editSelected = () => {
      editor.select('two');
      return edit(editor);
    };
    expect(await textAfterLateAnswer(editor, editSelected, keys)).toBe(text);
  },
);

test.each(['prompt', 'rewrite'])(
  'the answer to a %s that arrives while the editor is covered is there afterwards',
  async (kind) => {
    const nextRequest = holdAiRequests();
    const { element, press, select, screen } = await openEditor('<p>One two three</p>');
    select('two');
    const isRewrite = kind === 'rewrite';
    await press(isRewrite ? 'Improve' : 'Generate with AI');
    if (!isRewrite) await userEvent.keyboard('first{Enter}');
    const request = await nextRequest(isRewrite ? 'askAIToModifyText' : 'askAIForRichText');
    screen.container.inert = true;
    request.resolve('new');
    await new Promise((resolve) => setTimeout(resolve, 500));
    screen.container.inert = false;
    await expect.element(element).toHaveTextContent('One new three');
  },
);

test('an answer goes into the quote that its paragraph has become meanwhile', async () => {
  const nextRequest = holdAiRequests();
  const { press, caretAfter, reported } = await openEditor('<p>One</p><p>two</p>');
  caretAfter('One');
  await press('Generate with AI');
  await userEvent.keyboard('first{Enter}');
  const request = await nextRequest('askAIForRichText');
  caretAfter('One');
  await press('Quote');
  request.resolve('Late');
  await expect.poll(reported).toBe('<blockquote>OneLate</blockquote><p>two</p>');
});

test('an answer goes to the end of a text that was never clicked, and the next letter behind it', async () => {
  const nextRequest = holdAiRequests();
  const { element, press } = await openEditor('<p>One</p>');
  await press('Generate with AI');
  await press('Generate with AI');
  await userEvent.keyboard('first{Enter}');
  (await nextRequest('askAIForRichText')).resolve('two');
  await expect.element(element).toHaveTextContent('Onetwo');
  await userEvent.keyboard('!');
  expect(element).toHaveTextContent('Onetwo!');
});

test('the prompt inserts at the caret; Escape closes only the bar and drops its answer', async () => {
  const nextRequest = holdAiRequests();
  const { element, caretAfter, press, onCancel, reported } = await openEditor('<p>One two</p>');
  caretAfter('One');
  await press('Generate with AI');
  await userEvent.keyboard(' {Enter}first{Enter}');
  const dropped = await nextRequest('askAIForRichText');
  expect(dropped.payload).toEqual({ prompt: ' first' });
  await userEvent.keyboard('{Escape}');
  await expect.element(element).toHaveFocus();

  await press('Generate with AI');
  dropped.resolve('Dropped');
  await field.fill('second');
  await press('Send');
  (await nextRequest('askAIForRichText')).resolve('**new**');
  await expect.poll(reported).toContain('<strong>new</strong>');
  expect(element.textContent).toMatch(/^Onenew\stwo$/);
  expect(onCancel).not.toHaveBeenCalled();
});
