/*
 * Checks how pins are read from storage, limited to eight and reordered. Each test loads the
 * modules anew on a faked `localStorage`, acts through the exported functions and compares the
 * text that was saved.
 */
import { expect, test, vi } from 'vitest';

/** Starts the page anew on this stored text. */
async function startWith(text: string) {
  let stored = text;
  vi.stubGlobal('localStorage', {
    getItem: () => stored,
    setItem: (_key: string, value: string) => (stored = value),
  });
  vi.stubGlobal('navigator', { language: 'en' });
  // The pins are read once, when their module loads, so without a reset a test would see those of
  // the test before. The hub is imported after it too, to be the instance that the pins module
  // notifies.
  vi.resetModules();
  const { currentHub } = await import('#page/hub/store');
  return { ...(await import('./pins')), currentHub, saved: (): unknown => JSON.parse(stored) };
}

test.each(['{', '{"a":1}', '"record"', '["record",1]', 'null'])(
  'the stored text %s counts as no pins',
  async (text) => {
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    const { handleTogglePin, saved } = await startWith(text);
    handleTogglePin('blank');
    expect(saved()).toEqual(['blank']);
  },
);

test('a ninth pin is refused with a notification, even if the eight are unknown', async () => {
  const eight = 'a b c d e f g h'.split(' ');
  const { handleTogglePin, saved, currentHub } = await startWith(JSON.stringify(eight));
  handleTogglePin('blank');
  expect(saved()).toEqual(eight);
  expect(currentHub().notifications).toMatchObject([{ status: 'error', read: false }]);
  // Unpinning "a" leaves seven, so "blank" now fits and goes to the end.
  handleTogglePin('a');
  handleTogglePin('blank');
  expect(saved()).toEqual([...eight.slice(1), 'blank']);
});

// For "a" onto "c", the indexes are 0 and 2: taking "a" out leaves b, c, and inserting at 2 gives
// b, c, a. An unknown target has index -1, and nothing is saved.
test.each([
  ['a', 'c', ['b', 'c', 'a']],
  ['c', 'a', ['c', 'a', 'b']],
  ['a', 'gone', ['a', 'b', 'c']],
])('moving %s onto %s gives %j', async (id, target, expected) => {
  const { movePin, saved } = await startWith('["a","b","c"]');
  movePin(id, target);
  expect(saved()).toEqual(expected);
});
