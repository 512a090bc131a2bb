/*
 * Tables of old text and what is typed over it pin down where the retyped sentence ends, and
 * whether somebody who pauses may still go on. Expected ends are written as the part of the typed
 * text that belongs to the sentence, with "goes on" for an undefined result.
 */
import { expect, test } from 'vitest';
import { endOfRetyped, isUnfinished } from './retyped';

// The old end of the text, what is typed in its place, and how much of that is the same sentence.
test.each<[string, string, string]>([
  ['9 Uhr.', '11 Uhr. Danach', '11 Uhr.'],
  ['9 Uhr.', '11 Uhr', 'goes on'],
  [
    '9 Uhr.',
    'ca. 11 Uhr, z. B. am 24. Dezember bei Dr. Vogel. Gut',
    'ca. 11 Uhr, z. B. am 24. Dezember bei Dr. Vogel.',
  ],
  [
    '5 p.m.',
    '6 p.m. sharp... or at 7.30, e.g. like this: now! Then',
    '6 p.m. sharp... or at 7.30, e.g. like this: now!',
  ],
  ['las 9.', 'las 10 (¿vale?). ¡Gracias!', 'las 10 (¿vale?).'],
  ['midi.', 'ce soir, ça va ? Merci', 'ce soir, ça va ?'],
  ['key.', 'key."\nThen', 'key."'],
  ['one. Two.', 'three. Four. Fi', 'goes on'],
  ['one. Two.', 'three. Four.', 'three. Four.'],
  ['onions', 'onions and garlic', 'goes on'],
  ['onions', 'onions\ngarlic', 'onions'],
  ['.', ', then wait', 'goes on'],
  ['in. ', 'out. Then', 'out. '],
  ['. ', ', then wait', ', '],
  [' ', 'then', ''],
])('"%s" becomes "%s", in whose sentence is "%s"', (old, typed, same) => {
  // "Wait for " leaves a sentence open, so an end inside the typed text counts, unless `old`
  // itself holds several sentences.
  const end = endOfRetyped({ old, typed, before: 'Wait for ' });
  expect(end === undefined ? 'goes on' : typed.slice(0, end)).toBe(same);
});

// Here a sentence begins behind `before`, so only a line break or the very end of the typed text
// counts.
test.each([
  ['Ask Mrs. Jones. Then', 'goes on'],
  ['Ask Mrs. ', 'goes on'],
  ['Ask Mrs. Jones.', 'Ask Mrs. Jones.'],
  ['Ask Mrs. Jones\nThen', 'Ask Mrs. Jones'],
])('a whole sentence becomes "%s", and what stays together is "%s"', (typed, same) => {
  const end = endOfRetyped({ old: 'Call me.', typed, before: 'Thanks. ' });
  expect(end === undefined ? 'goes on' : typed.slice(0, end)).toBe(same);
});

// The "i" in front makes `old` the rest of a word, whose first mark ends it even before a small
// letter: "ck. then" ends at 3.
test.each([
  ['k.', 'ck. then pour', 'ck.'],
  ['t: ', 'nt: use gloves', 'nt: '],
])('the rest of a word, "%s", becomes "%s", in whose sentence is "%s"', (old, typed, same) => {
  expect(typed.slice(0, endOfRetyped({ old, typed, before: 'i' }))).toBe(same);
});

// "minute" for "minut" corrects a single word and is finished; a blank, as in "n and", makes it
// more than that.
test.each([
  ['the click.', 'the', true],
  ['one minute', 'a', true],
  ['minut', 'minute', false],
  ['n', 'n and', true],
  ['the click.', '', false],
  ['One. Two.', 'Three. ', false],
])('who has typed for "%s" so far "%s" may still go on: %s', (old, typed, goesOn) => {
  expect(isUnfinished({ old, typed, before: 'Wait for ' })).toBe(goesOn);
});
