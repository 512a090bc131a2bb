/*
 * Drives the whole editor in a browser, through clicks, keys and uploads, and checks what it hands
 * to `onSave`. `open` renders it with a `ModalHost` and mocked callbacks, `loaded` waits for the
 * picture, and `save` clicks Save and returns what the callback received. A test has to await
 * `loaded` before it edits, because the frame is loaded after the first render. Language, modals
 * and `localStorage` outlive a render, so they are reset before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { sampleAnnotation as make } from '#model/annotation/testing/sample-annotations';
import { brokenPicture, fill, paint, readPixels } from '#page/drawing/testing/pixels';
import { ModalHost } from '#page/ui/overlays/ModalHost';
import { closeAllModals } from '#page/ui/overlays/modals';
import '#page/ui/theme.css';
import { setLanguage } from '#page/ui/text/translation';
import { ImageEditor, type ImageEditorProps } from './ImageEditor';
import type { SaveHandler } from './output';

beforeEach(async () => {
  setLanguage('en');
  closeAllModals();
  localStorage.clear();
  await page.viewport(1200, 800);
});

/**
 * The match is exact because "Focus" would otherwise also find "Remove Focus".
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const box = make('rectangle', [20, 20, 100, 80]);

/**
 * Given props replace the defaults, as they are spread after them; `frame` alone is rebuilt after
 * the spread. `editor` reads `props` at each call, so a test can change its own object and then
 * call `rerender`.
 */
async function open(props: Partial<ImageEditorProps> = {}) {
  const onSave = vi.fn<SaveHandler>(() => true);
  const onClose = vi.fn();
  const frame = props.frame ?? { sourceImage: await paint(400, 300, 'white'), annotations: [box] };
  const mode = {
    kind: 'guide',
    onAutoBlur: vi.fn(),
    lateBlurs: async () => [],
    onAutoCrop: vi.fn(),
    onCancel: vi.fn(),
  } as const;
  // Each call copies the frame and its annotations. A rerender therefore passes new objects with
  // equal values, which the editor must not take for another frame.
  const editor = () => (
    <>
      <ImageEditor
        mode={mode}
        onSave={onSave}
        onClose={onClose}
        onDelete={() => undefined}
        {...props}
        frame={{ ...frame, annotations: frame.annotations.map((one) => ({ ...one })) }}
      />
      <ModalHost />
    </>
  );
  const screen = await render(editor());
  // Earlier calls are cleared, so that a second save in a test cannot return the output of the
  // first. `mockClear` keeps a prepared `mockImplementationOnce`, and a call that throws is
  // recorded too, so this also resolves for a save that fails.
  async function save() {
    onSave.mockClear();
    await button('Save').click();
    return vi.waitUntil(() => onSave.mock.lastCall?.[0], 30_000);
  }
  return {
    onSave,
    onClose,
    save,
    rerender: () => screen.rerender(editor()),
    unmount: screen.unmount,
  };
}

const loaded = () => expect.element(button('Select All')).toBeEnabled();

test('a failed save says why and keeps the drawing; keys do nothing under the message', async () => {
  const { onSave, onClose, save } = await open();
  await loaded();
  await userEvent.keyboard('{Control>}a{/Control}{ArrowRight}{Escape}');
  onSave.mockImplementationOnce(() => {
    throw new Error('Disk full');
  });
  await save();
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent('Disk full');
  // Delete would remove the box if it reached the editor underneath. Enter answers the message,
  // which has to be gone before Save can be clicked again.
  await userEvent.keyboard('{Delete}{Enter}');
  expect(onClose).not.toHaveBeenCalled();
  expect((await save()).frame.annotations).toMatchObject([{ x: 21 }]);
  await expect.poll(() => onClose).toHaveBeenCalledOnce();
});

test('an editor that is taken away saves its changes, unless the user was closing it', async () => {
  async function editAndRemove(isClosing: boolean) {
    const props = { savesIfInterrupted: true, isClosing: false };
    const { onSave, rerender, unmount } = await open(props);
    await loaded();
    await userEvent.keyboard('{Control>}a{/Control}{ArrowRight}');
    // Changed only after the edit, so the removal has to go by the props of the last render, not
    // by those of the first.
    props.isClosing = isClosing;
    await rerender();
    await unmount();
    return onSave;
  }
  const cancelled = await editAndRemove(true);
  const interrupted = await editAndRemove(false);
  // The save finishes after the unmount, so its call has to be waited for. The cancelled editor
  // was removed earlier, so by now it has had even longer to make a wrong call.
  const edited = await vi.waitUntil(() => interrupted.mock.lastCall?.[0], 30_000);
  expect(edited.frame.annotations).toMatchObject([{ x: 21 }]);
  expect(cancelled).not.toHaveBeenCalled();
});

test('keys still work after the button that had the focus is disabled', async () => {
  const { save } = await open();
  await loaded();
  await userEvent.keyboard('{Control>}a{/Control}{Delete}');
  await button('Undo').click();
  await expect.element(button('Undo')).toBeDisabled();
  // The focus was on Undo, which has just been disabled. Redo must still arrive and delete the box
  // again, hence the empty list.
  await userEvent.keyboard('{Control>}y{/Control}');
  expect((await save()).frame.annotations).toEqual([]);
});

test('a blur weaker than the default warns that text may stay readable', async () => {
  await open();
  await loaded();
  await button('Blur').click();
  const warning = page.getByText('Text may stay readable.');
  for (const [kind, strength] of [
    ['Gaussian', 'Intensity'],
    ['Pixelate', 'Pixel Size'],
  ] as const) {
    await button(kind).click();
    await expect.element(warning).not.toBeInTheDocument();
    // Focused by script, because a click on the slider could already change its value.
    (page.getByRole('slider', { name: strength }).element() as HTMLElement).focus();
    // One step below the default is enough for the warning. The other kind starts at its own
    // default, so the warning has to disappear again in the next round.
    await userEvent.keyboard('{ArrowLeft}');
    await expect.element(warning).toBeVisible();
  }
});

test('the tab that hides the tools lies beside the picture', async () => {
  await open();
  await loaded();
  const { right } = button('Hide Toolbar').element().getBoundingClientRect();
  const canvas = document.querySelector('canvas')?.getBoundingClientRect();
  expect(canvas?.left).toBeGreaterThanOrEqual(right);
});

test('the top bar fits into one row of the smallest window at 130 %', async () => {
  await page.viewport(855, 684);
  // Basque labels: "Gorde" is Save and "Ezabatu" is Delete.
  setLanguage('eu');
  await open();
  await expect.element(button('Gorde')).toBeVisible();
  const topOf = (name: string) => button(name).element().getBoundingClientRect().top;
  // Precision 0 accepts a difference below half a pixel; a button that wrapped would lie a whole
  // row lower.
  expect(topOf('Gorde')).toBeCloseTo(topOf('Ezabatu'), 0);
});

test('a text that is still being typed is saved, and replaces the placeholder', async () => {
  const { save } = await open();
  await loaded();
  await button('Text').click();
  // The click goes to the middle of the canvas, about x 200. A box 300 wide that started there
  // would end at 500, so 100 is the last x at which it fits into 400.
  await userEvent.click(document.querySelector('canvas') as Element);
  // Nothing ends the typing: `save` clicks Save while the text is still open.
  await userEvent.keyboard('Hello');
  // The picture is 400 wide, and the box 300.
  expect((await save()).frame.annotations[1]).toMatchObject({
    text: 'Hello',
    x: expect.closeTo(100, 0),
  });
});

test('a frame that does not load, and a file that is no picture, say so', async () => {
  const { unmount } = await open({ frame: { sourceImage: brokenPicture, annotations: [] } });
  await expect.element(page.getByRole('alert')).toHaveTextContent('could not be loaded');
  await unmount();

  await open();
  await loaded();
  const chooser = document.querySelector('input[type=file]') as Element;
  // Name and type both claim a PNG, so only decoding can show that the content is none.
  await userEvent.upload(chooser, new File([brokenPicture], 'a.png', { type: 'image/png' }));
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent('not an image');
  // A refused file must leave no step in the history.
  await expect.element(button('Undo')).toBeDisabled();
});

test('focus, save, reopen and remove the focus: the picture is the same, pixel by pixel', async () => {
  const sourceImage = await paint(1400, 900, 'white', (context) => {
    for (let x = 0; x < 1400; x += 7) fill(context, 'black', { x, y: 0, width: 2, height: 900 });
  });
  // With fractions such as 700.3, a coordinate that got rounded on the way into the crop and back
  // would change the result.
  const annotations = [
    box,
    make('blur', [700.3, 400.7, 200, 80]),
    make('arrow', [900.1, 600, -300, -50]),
  ];
  const first = await open({
    frame: { sourceImage, annotations },
    initialClickPoint: { x: 0.613, y: 0.471 },
  });
  await loaded();
  const before = await first.save();
  await button('Crop').click();
  await button('Focus').click();
  await expect.element(button('Remove Focus')).toBeVisible();
  const focused = await first.save();
  expect((await readPixels(focused.renderedImage)).size).toEqual([600, 600]);
  await first.unmount();

  // The second editor gets nothing but the saved output, so all that removing the focus needs has
  // to be in the saved frame.
  const second = await open({ frame: focused.frame, initialClickPoint: focused.clickPoint });
  await loaded();
  await button('Crop').click();
  await button('Remove Focus').click();
  await expect.element(button('Focus')).toBeVisible();
  const after = await second.save();
  expect(await after.renderedImage.bytes()).toEqual(await before.renderedImage.bytes());
  // `toBe` asks for the very same Blob, not for an equal picture that was encoded again.
  expect(after.frame.sourceImage).toBe(sourceImage);
  expect(after.frame.originalImage).toBeUndefined();
  // The click point is relative to the picture, so cropping and restoring both convert it; nine
  // digits leave room for floating-point error only.
  expect(after.clickPoint?.x).toBeCloseTo(0.613, 9);
});

test('resizing scales the picture and its annotations, and refuses a size out of range', async () => {
  const { save } = await open();
  await loaded();
  await button('Resize Image').click();
  // 4000 of 400 is 1000 %, which the percentage field has to reject.
  await page.getByLabelText('Width (px)').fill('4000');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByLabelText('Percentage (%)')).toBeInvalid();
  await page.getByLabelText('Width (px)').fill('400');
  const lock = page.getByRole('checkbox');
  // Opens the lock, so that 70000 goes into the height alone.
  await lock.click();
  await page.getByLabelText('Height (px)').fill('70000');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('alert')).toHaveTextContent('too large');
  await page.getByLabelText('Height (px)').fill('300');
  // The height is back at 300 before the lock closes again, so width 200 of 400 gives height 150
  // of 300.
  await lock.click();
  await page.getByLabelText('Width (px)').fill('200');
  await userEvent.keyboard('{Enter}');
  const { frame, renderedImage } = await save();
  expect((await readPixels(renderedImage)).size).toEqual([200, 150]);
  expect(frame.annotations).toMatchObject([{ x: 10, width: 50, lineWidth: 4 }]);
});

test('recording window: edits survive a render with equal records, and Next asks about them', async () => {
  const captured = { frame: await paint(400, 300, 'white'), width: 400, height: 300 };
  const onSelectFrame = vi.fn();
  const { onSave, onClose, rerender } = await open({
    mode: {
      kind: 'recorder',
      frames: [captured, captured],
      index: 0,
      onSelectFrame,
      onReorder: vi.fn(),
    },
  });
  await loaded();
  await expect.element(button('Crop')).not.toBeInTheDocument();
  // With the box selected, the Shadow switch changes both the box and the remembered tool options;
  // the end of the test checks the two.
  await button('Select All').click();
  await button('Rectangle').hover();
  await page.getByRole('switch', { name: 'Shadow' }).click();
  // If equal records were loaded as a new frame, the shadow would be lost here and Next would have
  // nothing to ask about.
  await rerender();

  const question = page.getByRole('alertdialog');
  await button('Next').click();
  await expect.element(question).toBeVisible();
  // The question covers the editor's own buttons: this window has no title bar.
  expect(document.elementFromPoint(1, 1)?.className).toContain('scrim');
  // Cancel keeps both the frame and the edits, so the next click on Next asks again.
  await question.getByRole('button', { name: 'Cancel' }).click();
  expect(onSelectFrame).not.toHaveBeenCalled();
  await button('Next').click();
  await question.getByRole('button', { name: 'Save' }).click();
  await expect.poll(() => onSelectFrame).toHaveBeenCalledExactlyOnceWith(1);
  expect(onSave.mock.lastCall?.[0].frame.annotations).toMatchObject([{ hasShadow: true }]);
  expect(onClose).not.toHaveBeenCalled();
  expect(localStorage.getItem('veldo-editor-tool-options')).toContain('"hasShadow":true');
});

test('the resize dialog: a cleared field shows 1, which the next digit replaces', async () => {
  await open();
  await loaded();
  await button('Resize Image').click();
  const width = page.getByRole('spinbutton', { name: 'Width' });
  await width.click();
  await userEvent.keyboard('{Control>}a{/Control}{Backspace}');
  await expect.element(width).toHaveValue(1);
  // Typed behind the 1 instead of over it, this would give 1250.
  await userEvent.keyboard('250');
  await expect.element(width).toHaveValue(250);
  // The fraction is cut off: 12.7 becomes neither 13 nor 127.
  await userEvent.keyboard('{Control>}a{/Control}12.7');
  await expect.element(width).toHaveValue(12);
});
