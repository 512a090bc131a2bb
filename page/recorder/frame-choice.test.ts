import { expect, test } from 'vitest';
import { firstClear, type Copy } from './clear-frame';

const width = 64;
const height = 64;
const place = { x: 0.5, y: 0.5, width: 0.5, height: 0.5 };

/** What is seen where the recording window was. */
const looks = {
  window: (x: number) => 200 - (x % 7),
  page: (x: number) => 20 + (x % 11),
  changed: (x: number) => 90 + (x % 5),
  blank: () => 246,
};

/** Frames that come every 33 ms. */
const frames = (...seen: (keyof typeof looks)[]): Copy[] =>
  seen.map((look, index) => ({
    data: Uint8Array.from({ length: width * height }, (_, at) => looks[look](at % width)),
    form: {
      format: 'I420',
      codedWidth: width,
      codedHeight: height,
      timestamp: 0,
      layout: [{ offset: 0, stride: width }],
    },
    captured: index * 33,
  }));

test.each<[string, (keyof typeof looks)[], number | undefined]>([
  ['the first without the window', ['window', 'page', 'page'], 1],
  ['not one that still shows it', ['window', 'window', 'page'], 2],
  ['not one where the program below has drawn nothing yet', ['window', 'blank', 'page'], 2],
  ['a place that is blank and stays so', ['window', 'blank', 'blank'], 1],
  ['none while that is open', ['window', 'blank'], undefined],
  ['before the click takes effect there', ['window', 'page', 'changed', 'changed'], 1],
])('a picture shows %s', (_why, seen, wanted) => {
  const all = frames(...seen);
  expect(firstClear(all, { since: 10, wasClear: false, place })).toBe(wanted && all[wanted]);
});

test('a still screen shows that the window has left in one frame only', () => {
  const all = frames('window', 'page', 'changed');
  expect(firstClear(all, { since: 30, wasClear: false, place })).toBe(all[1]);
});

test('a ripple elsewhere has a moment to leave', () => {
  const all = frames('page', 'page', 'page');
  expect(firstClear(all, { since: 20, wasClear: false, place: undefined })).toBe(all[2]);
});

test('with nothing of the program on it a picture shows the click itself', () => {
  const all = frames('page', 'changed');
  const clear = { wasClear: true, place: undefined };
  expect(firstClear(all, { since: 32, ...clear })).toBe(all[0]);
  expect(firstClear(all, { since: 1000, ...clear })).toBe(all[1]);
  expect(firstClear(all, { since: -1, ...clear })).toBe(all[0]);
});
