import { expect, test } from 'vitest';
import { type Context2D, createContext } from '../canvas';
import { layOutSubtitle } from './step-picture';
import { slideTextStyles, wrapLines, wrapText } from './text';

const size = { width: 640, height: 360 };
const style = slideTextStyles(size).title;

test.each([
  [
    'Japanese',
    '設定画面を開いて、「保存」ボタンをクリックしてから次の画面に進んでください。'.repeat(2),
  ],
  [
    'Chinese with Latin words',
    '打开 Settings 窗口并单击“保存”按钮然后等待同步完成再关闭 VELDO 窗口'.repeat(2),
  ],
  ['a word that is wider than a slide', `Open ${'/home/anna/invoices'.repeat(4)} now`],
])('%s stays on the slide, and nothing gets lost', (_name, text) => {
  const context = createContext(size);
  const lines = wrapLines(context, text, style);
  expect(lines.length).toBeGreaterThan(2);
  const widths = lines.map((line) => context.measureText(line).width);
  expect(Math.max(...widths)).toBeLessThanOrEqual(style.maxWidth);
  expect(lines.join('').replaceAll(' ', '')).toBe(text.replaceAll(' ', ''));
  expect(lines.filter((line) => /^[、。」”]/.test(line))).toEqual([]);
});

test.each([1, 2, 4, 12])('a subtitle of %i lines lies on a portrait slide', (lineCount) => {
  const context = createContext({ width: 480, height: 1040 });
  const { lines, band } = layOutSubtitle(context, 'Incomprehensibilities '.repeat(lineCount));
  expect(lines).toHaveLength(lineCount);
  expect(band.y).toBeGreaterThan(0);
  expect(band.y + band.height).toBeLessThanOrEqual(1040);
});

test('Arabic with Latin words runs from right to left', () => {
  const text = 'افتح Settings ثم PDF';
  const pixels = (draw: (context: Context2D) => void) => {
    const context = createContext(size);
    draw(context);
    return context.getImageData(0, 0, size.width, size.height).data.join();
  };
  const reference = pixels((context) => {
    context.direction = 'rtl';
    Object.assign(context, { font: style.font, textAlign: 'center', textBaseline: 'middle' });
    context.lineWidth = 0.001;
    context.strokeStyle = '#ffffff';
    context.fillText(text, 320, 180);
  });
  const paint = { ...style, color: '#000000', outline: { width: 0, glow: 0 } };
  const drawn = pixels((context) => {
    context.strokeText = () => undefined;
    wrapText(context, text, { x: 320, y: 180 }, paint);
  });
  expect(drawn === reference).toBe(true);
});
