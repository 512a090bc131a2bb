/*
 * Lists the windows of a fake X server that differ only in their titles, so the title alone
 * decides which of them `getSources` returns.
 */
import { expect, test, vi } from 'vitest';
import { desktopCapturer } from './desktop-capturer';

const titles = vi.hoisted(() => ['Notes', 'about:blank#5f0c2a', 'about:blank - Browser']);

vi.mock('../runtime', () => ({
  runtime: () => ({
    x11: {
      atom: async () => 1,
      windows: async () => [...titles.keys()],
      title: async (window: number) => titles[window],
      bounds: async () => ({ x: 0, y: 0, width: 800, height: 600 }),
      numbers: async () => [],
    },
  }),
}));

test('a window of the app that is still opening is not listed as a source', async () => {
  // With a zero size `thumbnail` returns an empty image at once, so the fake needs no pixels.
  const thumbnailSize = { width: 0, height: 0 };
  const sources = await desktopCapturer.getSources({ types: ['window'], thumbnailSize });
  expect(sources.map(({ name }) => name)).toEqual(['Notes', 'about:blank - Browser']);
});
