import { expect, test } from 'vitest';
import type { BlurAnnotation } from '#model/annotation/annotation';
import { cropEntry, frameOf, loadEntry, resizeEntry } from '#model/annotation/editor-entry';
import { sampleAnnotation as make } from '#model/annotation/testing/sample-annotations';
import type { Rect } from '#model/geometry';
import type { Frame } from '#model/guide/guide';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { applyFocusToFrame } from '#page/drawing/focus';
import { compressImage, pictureSize, transformPicture } from '#page/drawing/pictures';
import { renderFrameWithAnnotations } from '#page/drawing/render-frame';
import { paint } from '#page/drawing/testing/pixels';
import { readText } from '#page/drawing/testing/read-text';
import { BlurSearch } from './blur-search';

interface Look {
  readonly scale: number;
  readonly theme: 'light' | 'dark';
  readonly blurType: BlurAnnotation['blurType'];
  readonly fontSizes?: readonly number[];
}

interface BlurredFrame extends Frame {
  readonly annotations: readonly BlurAnnotation[];
}

const FONT_SIZES = [12, 14, 16, 20, 28, 40];
const SECRET = '4929 1837 5206';

/** A line in each size of text, with a number at its end, and a blur of the default strength over that. */
async function blurredScreen(look: Look): Promise<BlurredFrame> {
  const { scale, theme, blurType, fontSizes = FONT_SIZES } = look;
  const [ground, ink] = theme === 'light' ? ['#ffffff', '#202124'] : ['#202124', '#e8eaed'];
  const annotations: BlurAnnotation[] = [];
  const sourceImage = await paint(1000 * scale, 340 * scale, ground, (context) => {
    context.fillStyle = ink;
    let y = 20;
    for (const fontSize of fontSizes.map((size) => size * scale)) {
      y += 1.9 * fontSize;
      context.font = `${fontSize}px Arial`;
      context.fillText('Invoice', 20, y);
      const x = 20 + 5 * fontSize;
      context.fillText(SECRET, x, y);
      const box = [x - 2, y - 0.9 * fontSize, 7.8 * fontSize, 1.2 * fontSize] as const;
      annotations.push(make('blur', box, { blurType }));
    }
  });
  return { sourceImage, annotations };
}

/**
 * What is beside the blurs is read, and no number under them. Blocks are taken for a digit or two now and then, and
 * the smallest label is misread.
 */
function onlyLabels(lines = FONT_SIZES.length): RegExp {
  return new RegExp(String.raw`^(?!.*\d{3})(.*Invoice){${lines - 1}}`, 's');
}

const blurTypes = ['gaussian', 'pixelate'] as const;
const looks = [1, 1.5, 2].flatMap((scale) =>
  (['light', 'dark'] as const).flatMap((theme) =>
    blurTypes.map((blurType): Look => ({ scale, theme, blurType })),
  ),
);

test('the recognizer reads the numbers that are not blurred', async () => {
  // Without the smallest: some fonts' digits are misread there.
  const fontSizes = FONT_SIZES.slice(1);
  const look = { scale: 1, theme: 'light', blurType: 'gaussian', fontSizes } as const;
  const { sourceImage } = await blurredScreen(look);
  expect((await readText(sourceImage)).split(SECRET)).toHaveLength(fontSizes.length + 1);
});

test.each(looks)('text is hidden at scale $scale, $theme, by $blurType', async (look) => {
  expect(await readText(await renderFrameWithAnnotations(await blurredScreen(look)))).toMatch(
    onlyLabels(),
  );
});

test.each(blurTypes)(
  'text stays hidden by %s when its picture is resized or cropped',
  async (blurType) => {
    const frame = await blurredScreen({ scale: 1, theme: 'light', blurType });
    const size = await pictureSize(frame.sourceImage);
    const entry = loadEntry(frame, size);
    const change = async (options: Parameters<typeof transformPicture>[1]) => {
      const { picture: data, width, height } = await transformPicture(frame.sourceImage, options);
      return { data, width, height };
    };
    const double = { width: 2 * size.width, height: 2 * size.height };
    const resized = frameOf(resizeEntry(entry, await change({ size: double })));
    expect(await readText(await renderFrameWithAnnotations(resized))).toMatch(onlyLabels());

    const area: Rect = { x: 0, y: 150, width: 500, height: 190 };
    const cropped = frameOf(cropEntry(entry, area, await change({ crop: area })));
    expect(await readText(await renderFrameWithAnnotations(cropped))).toMatch(onlyLabels(2));
  },
);

test.each(blurTypes)('text stays hidden by %s in a focused picture', async (blurType) => {
  const frame = await blurredScreen({ scale: 2, theme: 'light', blurType });
  const { renderedImage } = await applyFocusToFrame(frame, { x: 0.1, y: 0.7 });
  expect(await readText(renderedImage)).toMatch(onlyLabels(5));
});

test.each(blurTypes)(
  'text that auto-blur finds on a denser screen is hidden by %s',
  async (blurType) => {
    const look = { theme: 'light', blurType, fontSizes: [28, 40] } as const;
    const source = await blurredScreen({ ...look, scale: 1 });
    const denser = await blurredScreen({ ...look, scale: 2 });
    const frame = { ...denser, annotations: [] };
    const annotations = [];
    for (const blur of source.annotations)
      annotations.push(...(await copiesIn(frame, source.sourceImage, blur)));
    expect(await readText(await renderFrameWithAnnotations({ ...frame, annotations }))).toMatch(
      onlyLabels(2),
    );
  },
);

/** Where auto-blur puts a blur that was drawn on `picture`. */
async function copiesIn(frame: Frame, picture: Blob, blur: BlurAnnotation) {
  const search = new BlurSearch({ frameIndex: 0, picture, blur });
  await search.run(
    sampleGuide({ frames: [frame] }),
    () => true,
    () => undefined,
  );
  return search.copiesFor(0, frame);
}

test('a name in three rows is hidden in a scrolled picture too, and a similar one stays readable', async () => {
  const rows = ['Margaret Okafor', 'Margaret Olsen', 'Margaret Okafor', 'Margaret Okafor'];
  const lineHeight = 60;
  const table = (scrollTop: number) =>
    paint(1200, 500, 'white', (context) => {
      context.font = '28px Arial';
      context.fillStyle = 'black';
      for (const [row, name] of rows.entries())
        context.fillText(name, 300, 150 + row * lineHeight - scrollTop);
    });
  const picture = await table(0);
  let frame: Frame = { sourceImage: await table(75), annotations: [] };
  const blurRow = async (row: number, margin: number) => {
    const [x, y] = [300 - margin, 125 + row * lineHeight - margin];
    const blur = make('blur', [x, y, 215 + 2 * margin, 32 + 2 * margin]) as BlurAnnotation;
    const copies = await copiesIn(frame, picture, blur);
    frame = { ...frame, annotations: [...frame.annotations, ...copies] };
    return copies;
  };
  const readNames = async () =>
    (await readText(await renderFrameWithAnnotations(frame))).match(/Margaret|Okafor|Olsen/g);

  for (const row of [0, 2, 3]) await blurRow(row, 4);
  expect(await readNames()).toEqual(['Margaret', 'Olsen']);
  // Drawn again, larger.
  expect(await blurRow(0, 10)).toMatchObject([{ width: 235, height: 52 }]);
  expect(await readNames()).toEqual(['Margaret', 'Olsen']);
});

test('three numbers below each other are hidden in a scrolled picture, and their neighbours are not', async () => {
  const lineHeight = 37;
  const list = (scrollTop: number) =>
    paint(1920, 1080, 'white', (context) => {
      context.font = '15px Arial';
      context.fillStyle = 'black';
      for (let row = 0; row < 20; row++)
        context.fillText(`2026/12${10 + row}`, 300, 200 + row * lineHeight - scrollTop);
    });
  const picture = await list(0);
  let frame: Frame = { sourceImage: await list(75), annotations: [] };
  const tops = [6, 7, 8].map((row) => 184 + row * lineHeight);
  for (const top of tops) {
    const copies = await copiesIn(
      frame,
      picture,
      make('blur', [296, top, 84, 22]) as BlurAnnotation,
    );
    frame = { ...frame, annotations: [...frame.annotations, ...copies] };
  }
  expect(frame.annotations).toMatchObject(tops.map((top) => ({ x: 296, y: top - 75 })));
});

test.each([
  // Another entry is more equal as a whole.
  { lines: ['Membership', 'name', 'Payment open'], changed: 'Payment open', to: 'Paid today' },
  // Others have the same middle line.
  { lines: ['name', 'Room 213', 'name'], changed: 'Room 213', to: 'Room 218' },
])(
  'an entry on a larger screen is hidden in a scrolled picture where its line $changed has changed',
  async ({ lines, changed, to }) => {
    const names = ['Clara Lindqvist', 'Jonas Whitlock', 'Hugo Obrecht', 'Clara Lundgren'];
    const list = async (scrollTop: number, firstHas: string) => {
      const original = await paint(2560, 1440, 'white', (context) => {
        context.font = '14px Arial';
        context.fillStyle = 'black';
        for (const [row, name] of names.entries())
          for (const [line, text] of lines.entries()) {
            const shown = text === 'name' ? name : text === changed && !row ? firstHas : text;
            context.fillText(shown, 400, 200 + 92 * row + 20 * line - scrollTop);
          }
      });
      return compressImage(original, { maxWidth: 1920 });
    };
    const blur = make('blur', [297, 139, 84, 44]) as BlurAnnotation;
    const frame: Frame = { sourceImage: await list(60, to), annotations: [] };
    const copies = await copiesIn(frame, await list(0, changed), blur);
    expect(copies).toContainEqual(expect.objectContaining({ x: 297, y: 94 }));
  },
);

test('a name in two rows of a larger screen is hidden in both where either can be the right one', async () => {
  const names = ['Ida Young', 'Clara Lindqvist', 'Otto King', 'Leo Hill', 'Clara Lindqvist'];
  const list = async (scrollTop: number) => {
    const original = await paint(3840, 2160, 'white', (context) => {
      context.font = '21px Arial';
      context.fillStyle = 'black';
      for (const [row, name] of names.entries())
        context.fillText(name, 400, 400 + 61 * row - scrollTop);
    });
    return compressImage(original, { maxWidth: 1920 });
  };
  // In the scrolled picture, the letters of the other row lie between the pixels as these did.
  const blur = make('blur', [196, 219, 84, 16]) as BlurAnnotation;
  const frame: Frame = { sourceImage: await list(33), annotations: [] };
  const copies = await copiesIn(frame, await list(0), blur);
  expect(copies.map(({ y }) => y)).toEqual([202, 294]);
});

test('a faint entry is hidden where a digit has changed, though its pixels differ by little', async () => {
  const page = (number: string, scrollTop: number) =>
    paint(1920, 1080, 'white', (context) => {
      context.font = '14px Arial';
      context.fillStyle = '#e8e8e8';
      context.fillText(`Membership ${number}`, 400, 300 - scrollTop);
    });
  const blur = make('blur', [396, 286, 120, 20]) as BlurAnnotation;
  const frame: Frame = { sourceImage: await page('4417', 40), annotations: [] };
  const copies = await copiesIn(frame, await page('4412', 0), blur);
  expect(copies).toMatchObject([{ x: 396, y: 246 }]);
});

test.each(['first', 'other'])(
  'a number in a spreadsheet is hidden if its cell is selected in the %s picture',
  async (selected) => {
    const sheet = (selectedRow?: number) =>
      paint(1920, 1080, 'white', (context) => {
        context.font = '14px Arial';
        context.fillStyle = 'black';
        context.strokeStyle = '#107c41';
        context.lineWidth = 2;
        for (let row = 0; row < 30; row++) {
          context.fillText(`4471 00${10 + row}`, 300, 200 + row * 22);
          if (row === selectedRow) context.strokeRect(296, 185 + row * 22, 120, 21);
        }
      });
    const [plain, clicked] = [await sheet(), await sheet(12)];
    const [picture, sourceImage] = selected === 'first' ? [clicked, plain] : [plain, clicked];
    const blur = make('blur', [292, 446, 84, 26]) as BlurAnnotation;
    expect(await copiesIn({ sourceImage, annotations: [] }, picture, blur)).toContainEqual(blur);
  },
);
