/*
 * Tests the editor's state functions against a real store, without rendering anything. `open`
 * builds an editor on an 800 by 600 picture, and the small helpers below it turn a tool choice, a
 * click or a key into a `StateChange`. `run` feeds these to the store one after another, so each
 * works on the state that the one before it left. The tests then read the objects and the history,
 * where object identity shows whether an undo really came back to the same entry.
 */
import { expect, test } from 'vitest';
import type { Annotation } from '#model/annotation/annotation';
import { loadEntry } from '#model/annotation/editor-entry';
import { canRedo, canUndo, isDirty, startHistory } from '#model/annotation/history';
import { sampleAnnotation as make } from '#model/annotation/testing/sample-annotations';
import { defaultToolOptions } from '#model/annotation/tool-options';
import { CommandQueue } from '../command-queue';
import { commandForKey, commands, runCommand, type Command } from '../commands';
import { parseToolOptions, parseToolOrder } from '../preferences';
import { defaultToolOrder, reorderTools, type Tool } from '../tools';
import { changeOptions, chooseTool, setBlurMode, shownOptions } from './options';
import { doubleClick, drag, press, release } from './pointer';
import { currentEntry, objectsOf, type StateChange } from './state';
import { createEditorStore } from './store';
import { commitText, typeText } from './typing';

type Pair = readonly [x: number, y: number];
const at = ([x, y]: Pair) => ({ x, y });

/** An editor at scale 1, where screen and picture pixels are the same. */
function open(...annotations: Annotation[]) {
  const entry = loadEntry({ sourceImage: new Blob([]), annotations }, { width: 800, height: 600 });
  const store = createEditorStore({ history: startHistory(entry) });
  const run = (...changes: StateChange[]) => changes.forEach((change) => store.update(change));
  return {
    run,
    entry,
    store,
    state: store.getState,
    // A function, not a value, because every update replaces the state and a stored list would go
    // stale.
    objects: () => objectsOf(store.getState()),
    history: () => store.getState().history,
  };
}

const tool =
  (name: Tool): StateChange =>
  (state) =>
    chooseTool(state, name);
const command =
  (record: Command): StateChange =>
  (state) =>
    runCommand(state, record);
const typing =
  (text: string): StateChange =>
  (state) =>
    typeText(state, text);
/**
 * Text is committed first, since `press` does not end typing by itself.
 */
const click =
  (point: Pair, shift = false): StateChange =>
  (state) =>
    release(press(commitText(state), at(point), shift), at(point));
const stroke =
  (from: Pair, to: Pair): StateChange =>
  (state) =>
    release(drag(press(commitText(state), at(from)), at(to)), at(to));
/**
 * A key without a command leaves the state as it is. Modifiers are off unless the test passes
 * them.
 */
const key =
  (name: string, modifiers = {}): StateChange =>
  (state) => {
    const action = commandForKey(state, {
      key: name,
      ctrlKey: false,
      metaKey: false,
      shiftKey: false,
      ...modifiers,
    });
    return action ? runCommand(state, action) : state;
  };
const undo = command(commands.undo);

// At scale 1 a new text is 300 wide. Placed at 790 it would end at 1090, so x is clamped to 800 -
// 300 = 500.
test.each<[Pair, object]>([
  [[100, 100], { x: 100, y: 100, width: 300 }],
  [[790, 100], { x: 500, y: 100, width: 300 }],
])('a text placed at %j lies in the picture with its whole width', (point, box) => {
  const { run, objects } = open();
  run(tool('text'), click(point));
  expect(objects()).toMatchObject([box]);
});

// The pointer goes from 50, 50 to 80, 70, so the rectangle moves from 10, 10 to 40, 30. Undo and
// Delete come before the release and must do nothing. The final click pushes a step, which drops
// the redo entry, and takes it back on release, so neither undo nor redo is left.
test('a drag is one step; a click that only selects is none, but empties the redo list', () => {
  const { run, objects, history } = open(make('rectangle', [10, 10, 100, 100]));
  run((state) => drag(drag(press(state, at([50, 50])), at([60, 60])), at([80, 70])));
  run(undo, key('Delete'), release);
  expect(objects()).toMatchObject([{ x: 40, y: 30 }]);
  expect(history()?.entries).toHaveLength(2);
  run(undo, click([50, 50]));
  expect([isDirty(history()), canUndo(history()), canRedo(history())]).toEqual([
    false,
    false,
    false,
  ]);
});

// The queue holds the deletion while the drag goes on, so the rectangle still follows to x 40 and
// disappears on release. After a crop drag the release is not enough: the undo also waits until
// `pendingCrop` is cleared, and then brings the rectangle back.
test('a command that is given during a drag waits for its end, and for its crop', () => {
  const { run, objects, store } = open(make('rectangle', [10, 10, 100, 100]));
  const queue = new CommandQueue(store);
  run((state) => press(state, at([50, 50])));
  queue.run(commands.delete);
  run((state) => drag(state, at([80, 70])));
  expect(objects()).toMatchObject([{ x: 40 }]);
  run(release);
  expect(objects()).toEqual([]);

  run(tool('crop'), (state) => drag(press(state, at([0, 0])), at([200, 200])));
  queue.run(commands.undo);
  run(release);
  expect(objects()).toEqual([]);
  store.update({ pendingCrop: undefined });
  expect(objects()).toMatchObject([{ x: 40 }]);
});

// Three pixels at scale 1 are exactly the threshold and draw nothing, so the arrow tool stays. At
// scale 0.5 two screen pixels are four picture pixels, from 20 to 16, which is enough. The arrow
// keeps the negative width as its direction, and the tool goes back to 'move'.
test('the drag threshold is in picture pixels, and a tool stays until it has drawn', () => {
  const { run, objects, state } = open();
  run(tool('arrow'), stroke([10, 10], [13, 10]));
  expect([objects(), state().activeTool]).toEqual([[], 'arrow']);
  run((now) => ({ ...now, viewTransform: { scale: 0.5, offsetX: 0, offsetY: 0 } }));
  run(stroke([10, 10], [8, 10]));
  expect(objects()).toMatchObject([{ x: 20, y: 20, width: -4, height: 0 }]);
  expect(state()).toMatchObject({ activeTool: 'move', selectedObjectIds: [objects()[0]?.id] });
});

// Pressing on an annotation that is already selected keeps the whole selection, so the stroke
// moves both by 5. Shift with an arrow key nudges by 10, and the paste lands 20 to the right of
// and 20 below the cut objects.
test('Shift adds to the selection, which then moves, is nudged and is cut as a whole', () => {
  const { run, objects } = open(
    make('rectangle', [0, 0, 50, 50]),
    make('circle', [200, 0, 50, 50]),
  );
  run(
    click([20, 20]),
    click([220, 20], true),
    stroke([20, 20], [25, 20]),
    key('ArrowDown', { shiftKey: true }),
  );
  expect(objects()).toMatchObject([
    { x: 5, y: 10 },
    { x: 205, y: 10 },
  ]);
  run(key('X', { metaKey: true }));
  expect(objects()).toEqual([]);
  run(key('v', { ctrlKey: true }));
  expect(objects()).toMatchObject([
    { x: 25, y: 30 },
    { x: 225, y: 30 },
  ]);
});

// The new marker is centred on the click: 300 - 25 = 275. It replaces the old one, and so does the
// pasted marker, which gets no offset.
test('placing or pasting a click marker leaves exactly one', () => {
  const { run, objects } = open(make('clickPoint', [0, 0, 90, 90]));
  run(tool('clickPoint'), click([300, 300]), command(commands.copy), command(commands.paste));
  expect(objects()).toMatchObject([{ x: 275, y: 275 }]);
});

// The second `commitText` must add no step, so one undo reaches the very entry that was loaded.
// The height is two lines of 48 pixels at a line height of 1.2. Blanking the text afterwards
// replaces the redo entry, which leaves the loaded entry and the removal.
test('typing is one undo step, however often it is committed; a blank text is removed', () => {
  const { run, objects, history, entry, state } = open(
    make('text', [0, 0, 200, 58], { text: 'Old' }),
  );
  const edit: StateChange = (now) => doubleClick(now, at([20, 20]));
  run(edit, typing('N'), typing('New\nlines'), commitText, commitText);
  expect(objects()).toMatchObject([{ text: 'New\nlines', height: 2 * 48 * 1.2 }]);
  run(undo);
  expect(currentEntry(state())).toBe(entry);
  run(edit, typing('  '), click([500, 500]));
  expect([objects(), history()?.entries.length]).toEqual([[], 2]);
});

// Turning the overlay on also clears the fill. The current entry is overwritten, hence there are
// unsaved changes but nothing to undo.
test('an option goes to the selection and the defaults, and makes the editor dirty without a step', () => {
  const { run, objects, history, state } = open(
    make('rectangle', [0, 0, 50, 50], { fill: '#000000' }),
  );
  run(click([20, 20]), (now) => changeOptions(now, 'shape', { overlay: true }));
  expect(objects()).toMatchObject([{ overlay: true, fill: null }]);
  expect(state().toolOptions.shape.overlay).toBe(true);
  expect([isDirty(history()), canUndo(history())]).toEqual([true, false]);
});

// With nothing selected the first change reaches the defaults alone. The circle then shows no fill
// in spite of the new default. Its opacity of 0 is a real value, while a line width of 0 counts as
// unset and gives the default 8.
test('a selected shape shows its own lack of fill and zero opacity, not the defaults', () => {
  const { run, state } = open(make('circle', [0, 0, 50, 50], { opacity: 0, lineWidth: 0 }));
  run((now) => changeOptions(now, 'shape', { fill: '#111111' }), click([20, 20]));
  expect(shownOptions(state(), 'shape')).toMatchObject({ fill: null, opacity: 0, lineWidth: 8 });
});

// Each blur type has its own strength field, so the field of the old type has to go.
test('the blur mode follows the selected blur, and switching it swaps the strength', () => {
  const { run, objects, state } = open(make('blur', [0, 0, 50, 50], { blurType: 'pixelate' }));
  run(click([20, 20]));
  expect(state().blurMode).toBe('pixelate');
  run((now) => setBlurMode(now, 'gaussian'));
  expect(objects()[0]).toMatchObject({ blurType: 'gaussian', intensity: 10 });
  expect(objects()[0]).not.toHaveProperty('pixelSize');
});

// The stored type is already 'pixelate', so comparing with it would make the switch a no-op.
// `setBlurMode` compares with the shown type, which is Gaussian here.
test('a pixelation without a size counts as a Gaussian blur, and can be given one', () => {
  const blur = make('blur', [0, 0, 50, 50], { blurType: 'pixelate', pixelSize: undefined });
  const { run, objects, state } = open(blur);
  run(click([25, 25]));
  expect(state().blurMode).toBe('gaussian');
  run((now) => setBlurMode(now, 'pixelate'));
  expect(state().blurMode).toBe('pixelate');
  expect(objects()[0]).toMatchObject({ pixelSize: 10 });
});

test('after any sequence of edits, undo returns to the loaded frame and redo to the last state', () => {
  // A fixed seed makes a failing sequence repeatable. The product stays below 2 to the power of
  // 53, so the arithmetic is exact.
  let seed = 7;
  const random = (below: number) => (seed = (seed * 48271) % 2147483647) % below;
  const point = (): Pair => [random(200), random(200)];
  const allCommands = Object.values(commands).map(command);
  // Functions, so that the random values are drawn when a step runs and not once for the whole
  // test.
  const edits: (() => StateChange[])[] = [
    () => [tool(defaultToolOrder[random(11)] ?? 'move'), stroke(point(), point())],
    () => [stroke(point(), point())],
    () => [click(point(), random(2) === 0)],
    () => [(state) => doubleClick(state, at(point())), typing('a'), typing(random(3) ? 'ab' : '')],
    () => [allCommands[random(allCommands.length)] ?? undo],
    () => [key('ArrowLeft')],
  ];
  for (let round = 0; round < 100; round++) {
    const { run, entry, history } = open(
      make('text', [0, 0, 150, 58]),
      make('blur', [90, 90, 80, 80]),
    );
    for (let step = 0; step < 40; step++) run(...(edits[random(edits.length)]?.() ?? []));
    // The sequence may stop in the middle of typing or after some undos. Committing and redoing to
    // the end first makes `last` the newest entry.
    run(commitText);
    while (canRedo(history())) run(command(commands.redo));
    const last = history()?.current;
    // Annotations are found by id, so a paste or a new drawing must not repeat one.
    expect(new Set(last?.objects.map(({ id }) => id)).size).toBe(last?.objects.length);
    while (canUndo(history())) run(undo);
    expect(history()?.current).toBe(entry);
    while (canRedo(history())) run(command(commands.redo));
    expect(history()?.current).toBe(last);
  }
});

// Dragged forwards, the tool lands behind its target, and dragged backwards in front of it. 'move'
// goes from index 0 to 2, where 'rectangle' was, and 'circle' to index 1, where 'clickPoint' was.
test('a tool dropped on another takes its position', () => {
  expect(reorderTools(defaultToolOrder, 'move', 'rectangle').slice(0, 3)).toEqual([
    'clickPoint',
    'rectangle',
    'move',
  ]);
  expect(reorderTools(defaultToolOrder, 'circle', 'clickPoint').slice(0, 3)).toEqual([
    'move',
    'circle',
    'clickPoint',
  ]);
});

// Options are repaired field by field: the valid fill survives, 'thick' falls back to the default
// width, and the unknown category is dropped. An order is taken whole or not at all, and here
// 'crop' has displaced 'move'.
test('stored options and orders that are incomplete or damaged give the defaults', () => {
  const stored = { shape: { fill: '#123456', lineWidth: 'thick' }, text: null, other: {} };
  expect(parseToolOptions(stored)).toEqual({
    ...defaultToolOptions,
    shape: { ...defaultToolOptions.shape, fill: '#123456' },
  });
  expect(parseToolOrder(defaultToolOrder.with(0, 'crop'))).toBeUndefined();
  expect(parseToolOrder(defaultToolOrder.toReversed())).toEqual(defaultToolOrder.toReversed());
});
