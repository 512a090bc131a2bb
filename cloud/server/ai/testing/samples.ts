import { readFileSync } from 'node:fs';
import { PNG } from 'pngjs';
import type { RecordedFrame } from '#model/ai/protocol';

/** Part of a recorded screen, with the pointer beside the list entry "Clipboard". */
export function labelledFrame(): RecordedFrame {
  return {
    image: readFileSync('cloud/server/ai/testing/list-entry.jpg', 'base64'),
    clickPoint: { x: 130, y: 102 },
    videoDimensions: { width: 224, height: 200 },
  };
}

/** A menu bar, with the pointer on "Insert", which is white on blue between "View" and "Format". */
export function highlightedMenuFrame(): RecordedFrame {
  return {
    image: readFileSync('cloud/server/ai/testing/highlighted-menu.jpg', 'base64'),
    clickPoint: { x: 124, y: 28 },
    videoDimensions: { width: 420, height: 60 },
  };
}

/** A button "Upload" in a wide font, where the stems of "U" and "p" together are as tall as a border. */
export function touchingLettersFrame(): RecordedFrame {
  return {
    image: readFileSync('cloud/server/ai/testing/touching-letters.jpg', 'base64'),
    clickPoint: { x: 80, y: 30 },
    videoDimensions: { width: 160, height: 60 },
  };
}

/** A button "Continue to payment", with the hand of a browser over the "o" of "to". */
export function coveredWordFrame(): RecordedFrame {
  return {
    image: readFileSync('cloud/server/ai/testing/covered-word.jpg', 'base64'),
    clickPoint: { x: 115, y: 27 },
    videoDimensions: { width: 260, height: 60 },
  };
}

/** A click on a real program, with the pointer on what its name says. Only its label strip can be read. */
export function clickWithStrip(name: string): RecordedFrame {
  const labelStrip = Buffer.concat(viewsOf(name)).toString('base64');
  return {
    image: '',
    clickPoint: { x: 1, y: 1 },
    videoDimensions: { width: 2, height: 2 },
    labelStrip,
  };
}

/** A click on "Clipboard", but its label strip shows other programs, or first an empty screen. */
export function clickAfterChange(earlier: string | undefined, name: string): RecordedFrame {
  const [, pressed] = viewsOf(name);
  const [before] = earlier ? viewsOf(earlier) : [Buffer.alloc(pressed.length, 255)];
  return { ...labelledFrame(), labelStrip: Buffer.concat([before, pressed]).toString('base64') };
}

/** The picture of a strip has its two views one above the other. */
function viewsOf(name: string): [before: Buffer, pressed: Buffer] {
  const { data } = PNG.sync.read(readFileSync(`cloud/server/ai/testing/label-strips/${name}.png`));
  const pixels = Buffer.from(data.filter((_, index) => index % 4 === 0));
  return [pixels.subarray(0, pixels.length / 2), pixels.subarray(pixels.length / 2)];
}

/**
 * A PDF in Base64 with these lines on its pages. An empty line leaves a gap, and a "~" has the code of Word's bullets.
 * Readers rebuild the missing index.
 */
export function pdfWithPages(pages: readonly (readonly string[])[]): string {
  const encoding = '<</Differences[126/uniF0B7]>>';
  const font = `<</Font<</F<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding${encoding}>>>>>>`;
  const pageId = (index: number) => 3 + 2 * index;
  const kids = pages.map((_, index) => `${pageId(index)} 0 R`).join(' ');
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    `<</Type/Pages/Count ${pages.length}/Kids[${kids}]/MediaBox[0 0 595 842]/Resources${font}>>`,
    ...pages.flatMap((lines, index) => {
      const text = `BT /F 12 Tf 14 TL 50 800 Td ${lines.map((line) => `(${line})'`).join(' ')} ET`;
      return [
        `<</Type/Page/Parent 2 0 R/Contents ${pageId(index) + 1} 0 R>>`,
        `<</Length ${text.length}>>\nstream\n${text}\nendstream`,
      ];
    }),
  ];
  const body = objects.map((object, index) => `${index + 1} 0 obj\n${object}\nendobj\n`).join('');
  return btoa(`%PDF-1.4\n${body}trailer\n<</Root 1 0 R>>\n%%EOF`);
}
