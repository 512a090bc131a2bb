import { afterEach, expect, test, vi } from 'vitest';
import type { Context2D } from '../canvas';
import { compressImage } from '../pictures';
import { brokenPicture, fill, paint } from '../testing/pixels';
import { findImageMatch, findRepeat } from './find-image-match';

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** A name on a screen of 1920x1080, times `zoom`. */
function screen(x: number, y: number, zoom = 1): Promise<Blob> {
  return paint(1920 * zoom, 1080 * zoom, 'white', (context) => {
    context.scale(zoom, zoom);
    context.fillStyle = 'black';
    context.font = '28px sans-serif';
    context.fillText('Margaret Okafor', x + 10, y + 34);
    context.fillText('Invoices and payments', 100, 900);
  });
}
const roi = { x: 400, y: 200, width: 240, height: 50 };

test.each([1, 1.5])(
  'position and scale are in pixels of a target %s times as large',
  async (zoom) => {
    const match = await findImageMatch(await screen(400, 200), roi, await screen(1000, 620, zoom));
    expect(match).toMatchObject({ x: 1000 * zoom, y: 620 * zoom, scale: zoom });
    expect(match?.score).toBeGreaterThan(0.9);
  },
);

test.each([
  { name: { x: 0, y: 0 }, box: { x: -60, y: -40, width: 300, height: 90 } },
  { name: { x: 1680, y: 1030 }, box: { x: 1680, y: 1030, width: 300, height: 90 } },
])(
  'a region that reaches past the edge at $name is found by what it shows',
  async ({ name, box }) => {
    const match = await findImageMatch(await screen(name.x, name.y), box, await screen(1000, 620));
    expect(match).toMatchObject({ x: 1000 + box.x - name.x, y: 620 + box.y - name.y });
    expect(match?.score).toBeGreaterThan(0.9);
  },
);

test.each([1, 2])(
  'a repeat is found to the pixel on a screen %s times as large, unless it is covered',
  async (zoom) => {
    const first = { x: 401, y: 71, width: 240, height: 50 };
    const second = { ...first, y: 300 };
    const picture = await paint(1920 * zoom, 1080 * zoom, 'white', (context) => {
      context.fillStyle = 'black';
      context.font = '28px sans-serif';
      for (const { x, y } of [first, second]) context.fillText('Margaret Okafor', x + 10, y + 34);
      context.fillText('Margaret Olsen', 411, 434);
    });
    const repeat = await findRepeat(picture, first, [first]);
    expect(repeat).toMatchObject({ x: second.x, y: second.y, score: expect.closeTo(1) });
    expect((await findRepeat(picture, first, [first, second]))?.score).toBeLessThan(0.85);
  },
);

test('a repeat of small text in a large box is found, not a similar name', async () => {
  const first = { x: 300, y: 60, width: 150, height: 45 };
  const picture = await paint(1920, 1080, 'white', (context) => {
    context.fillStyle = 'black';
    context.font = '14px sans-serif';
    for (const y of [90, 331]) context.fillText('Margaret Okafor', 320, y);
    context.fillText('Margaret Olsen', 320, 432);
  });
  expect(await findRepeat(picture, first, [first])).toMatchObject({ x: 300, y: 301 });
});

test('a repeat is found in a picture of a larger screen, though its letters lie between the pixels', async () => {
  const original = await paint(2560, 1440, 'white', (context) => {
    context.fillStyle = 'black';
    context.font = '14px sans-serif';
    for (const y of [200, 310]) context.fillText('Margaret Okafor', 400, y);
    context.fillText('Margaret Olsen', 400, 422);
  });
  const picture = await compressImage(original, { maxWidth: 1920 });
  const place = { x: 294, y: 132, width: 98, height: 26 };
  const repeat = await findRepeat(picture, place, [place]);
  expect([214, 215]).toContain(repeat?.y);
  expect(repeat?.score).toBeGreaterThan(0.85);
});

test.each([
  { zoom: 1, top: 518, height: 24 },
  { zoom: 2, top: 518, height: 24 },
  // As high as the digits.
  { zoom: 1, top: 523, height: 9 },
])(
  'a number under a blur $height pixels high is found on a scrolled page at zoom $zoom, not a similar one',
  async ({ zoom, top, height }) => {
    const list = (scrollTop: number) =>
      paint(1920 * zoom, 1080 * zoom, 'white', (context) => {
        context.scale(zoom, zoom);
        context.fillStyle = 'black';
        context.font = '14px sans-serif';
        for (let row = 0; row < 20; row++)
          context.fillText(`2026/12${10 + row}`, 300, 200 + 37 * row - scrollTop);
      });
    const place = { x: 294 * zoom, y: top * zoom, width: 80 * zoom, height: height * zoom };
    const match = await findImageMatch(await list(0), place, await list(75));
    expect(match).toMatchObject({ x: place.x, y: (top - 75) * zoom, score: expect.closeTo(1) });
  },
);

test.each([
  { rowHeight: 120, entry: 3 },
  // These move by half a pixel, and every other entry does not.
  { rowHeight: 121, entry: 5 },
])(
  'an entry of three lines is found in a picture of a larger screen with rows of $rowHeight pixels, not another one with the same town',
  async ({ rowHeight, entry }) => {
    const names = ['Margaret Okafor', 'Margaret Olsen', 'Marcus Oduya', 'Martha Okafor'];
    const list = async (scrollTop: number) => {
      const original = await paint(3840, 2160, 'white', (context) => {
        context.fillStyle = 'black';
        context.font = '21px sans-serif';
        for (let row = 0; row < 16; row++) {
          const lines = [names[row % names.length] ?? '', 'Hamburg', `040 55${row * 7919}`];
          for (const [line, text] of lines.entries())
            context.fillText(text, 400, 200 + rowHeight * row + 30 * line - scrollTop);
        }
      });
      return compressImage(original, { maxWidth: 1920 });
    };
    const y = Math.round(88 + (rowHeight / 2) * entry);
    const place = { x: 196, y, width: 100, height: 46 };
    const match = await findImageMatch(await list(0), place, await list(75));
    expect([y - 38, y - 37]).toContain(match?.y);
  },
);

test('an entry is found in recorded pictures, and no other one with a similar number', async () => {
  const list = async (top: number) => {
    const picture = await paint(1920, 1080, 'white', (context) => {
      context.fillStyle = 'black';
      context.font = '13px sans-serif';
      for (let row = 0; row < 14; row++) {
        const lines = [
          `Order 4471 00${10 + 7 * row}`,
          'Okafor & Sons Ltd.',
          'Shipped with tracking',
        ];
        for (const [line, text] of lines.entries())
          context.fillText(text, 300, top + 68 * row + 18 * line);
      }
    });
    return compressImage(picture, { maxWidth: 1920, format: 'jpeg' });
  };
  const place = { x: 294, y: 453, width: 230, height: 56 };
  const match = await findImageMatch(await list(60), place, await list(20));
  expect(match).toMatchObject({ x: 294, y: 413, others: [] });
});

test('a column of a table is found on a scrolled page', async () => {
  const table = (top: number) =>
    paint(1920, 1080, 'white', (context) => {
      context.fillStyle = 'black';
      context.font = '12px sans-serif';
      for (let row = 0; row < 16; row++) {
        context.fillText(`Margaret Okafor ${(row * 7919) % 100}`, 300, top + 24 * row);
        context.fillText(`2026/${1000 + ((row * 7919) % 9000)}`, 500, top + 24 * row);
      }
    });
  const place = { x: 494, y: 188, width: 90, height: 384 };
  const match = await findImageMatch(await table(200), place, await table(159));
  expect(match).toMatchObject({ x: 494, y: 147, score: expect.closeTo(1) });
});

test('a name in a large box is found in a dense list that was sorted anew', async () => {
  const list = (names: readonly string[]) =>
    paint(1920, 1080, 'white', (context) => {
      context.fillStyle = 'black';
      context.font = '12px sans-serif';
      for (const [row, name] of names.entries()) context.fillText(name, 300, 214 + 20 * row);
    });
  const names = ['Ida Young', 'Otto King', 'Margaret Okafor', 'Leo Hill', 'Emil Baker'];
  const sorted = ['Emil Baker', 'Margaret Okafor', 'Ida Young', 'Leo Hill', 'Otto King'];
  const place = { x: 294, y: 224, width: 110, height: 52 };
  const match = await findImageMatch(await list(names), place, await list(sorted));
  expect(match).toMatchObject({ x: 294, y: 204 });
  expect(match?.score).toBeGreaterThan(0.8);
});

test('a photo is found on a zoomed page, not another one with the same face', async () => {
  const photo = (context: Context2D, x: number, y: number, hair: string, zoom: number) => {
    context.setTransform(zoom, 0, 0, zoom, x, y);
    fill(context, '#c96', { x: 0, y: 0, width: 40, height: 40 });
    fill(context, hair, { x: 0, y: 0, width: 40, height: 5 });
    for (const left of [3, 33]) fill(context, '#222', { x: left, y: 18, width: 3, height: 9 });
  };
  const picture = await paint(960, 540, 'white', (context) => photo(context, 300, 200, '#222', 1));
  const zoomed = await paint(960, 540, 'white', (context) => {
    photo(context, 330, 220, '#222', 1.1);
    photo(context, 330, 400, '#777', 1);
  });
  const match = await findImageMatch(picture, { x: 296, y: 196, width: 48, height: 48 }, zoomed);
  expect(match?.y).toBeCloseTo(216, -1);
});

test('a search that succeeds, fails or runs out of time ends its worker', async () => {
  const terminate = vi.spyOn(Worker.prototype, 'terminate');
  const started = vi.spyOn(Worker.prototype, 'postMessage');
  const log = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  const picture = await screen(400, 200);
  expect(await findImageMatch(picture, roi, picture)).toMatchObject({ x: 400, y: 200 });
  expect(await findImageMatch(picture, roi, brokenPicture)).toBeUndefined();
  expect(await findImageMatch(picture, { ...roi, width: 1 }, picture)).toBeUndefined();

  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  started.mockImplementation(() => undefined);
  const unanswered = findImageMatch(picture, roi, picture);
  await vi.advanceTimersByTimeAsync(120_000);
  expect(await unanswered).toBeUndefined();
  expect(String(log.mock.lastCall?.[1])).toContain('timed out after 120 seconds');
  vi.useRealTimers();
  await expect
    .poll(() => started.mock.contexts.filter((worker) => terminate.mock.contexts.includes(worker)))
    .toHaveLength(4);
});
