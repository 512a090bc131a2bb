/*
 * Checks the filters that refuse a press, above all their order. Each row changes a few fields of
 * one base state and names the refusal expected, or undefined for an accepted press. Rows that
 * meet several reasons at once show which of them is reported.
 */
import { expect, test } from 'vitest';
import { refuseClick, refuseEnter, type CaptureState } from './press';

/**
 * Refuses nothing outside its window from 1400 on, so a refusal comes from a row's own change,
 * place or time.
 */
const idle: CaptureState = {
  ownWindows: [{ x: 1600, y: 800, width: 300, height: 260 }],
  ownFocus: false,
  shiftHeld: false,
  paused: false,
  tracking: true,
  editorOpen: false,
  lastAccepted: 1000,
};
const outside = { x: 10, y: 10 };
/**
 * The window's top left corner, which `contains` counts as inside.
 */
const onOwn = { x: 1600, y: 800 };

// 1400 - 1000 is 400, which is not below the minimum, while 1399 leaves 399. A press at 1001 would
// also be too soon, so those rows prove that the other reason is tested first.
test.each<[string, Partial<CaptureState>, typeof outside, number, ReturnType<typeof refuseClick>]>([
  ['accepted after 400 ms', {}, outside, 1400, undefined],
  ['too soon after 399 ms', {}, outside, 1399, 'too soon'],
  [
    'on a window of the program, before any other reason',
    { paused: true },
    onOwn,
    1001,
    'own window',
  ],
  ['beside that window, on its exclusive right edge', {}, { x: 1900, y: 900 }, 2000, undefined],
  [
    'Shift comes before the editor',
    { shiftHeld: true, editorOpen: true },
    outside,
    1001,
    'not capturing',
  ],
  ['paused', { paused: true }, outside, 2000, 'not capturing'],
  ['the source is not known yet', { tracking: false }, outside, 2000, 'not capturing'],
  [
    'the editor comes before the minimum interval',
    { editorOpen: true },
    outside,
    1001,
    'editor open',
  ],
])('click: %s', (_name, change, at, pressedAt, refusal) => {
  expect(refuseClick(at, pressedAt, { ...idle, ...change })).toBe(refusal);
});

test.each<[string, Partial<CaptureState>, number, ReturnType<typeof refuseEnter>]>([
  ['accepted', {}, 1400, undefined],
  ['too soon', {}, 1399, 'too soon'],
  ['typed into a window of the program', { ownFocus: true }, 2000, 'own window'],
  ['paused', { paused: true }, 2000, 'not capturing'],
])('Enter: %s', (_name, change, pressedAt, refusal) => {
  expect(refuseEnter(pressedAt, { ...idle, ...change })).toBe(refusal);
});
