/*
 * Takes a screenshot of a scrolled box and reads two pixels, to prove that a sticky toolbar covers
 * what passes under it.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { readPixels } from '#page/drawing/testing/pixels';
import '#page/ui/theme.css';

test('nothing that scrolls by is seen through a pinned toolbar, or above it', async () => {
  const screen = await render(
    <main className="h-[200px] w-[300px] overflow-auto px-4">
      <div className="toolbar sticky top-3 h-12" />
      <div className="h-[1000px] bg-black" />
    </main>,
  );
  const area = screen.getByRole('main');
  area.element().scrollTop = 300;
  const png = await area.screenshot({ save: false });
  const picture = await (await fetch(`data:image/png;base64,${png}`)).blob();
  const { at, size } = await readPixels(picture);
  const [width = 0, height = 0] = size;
  // Turns a height in the 200px box into a row of the picture: 36 becomes row 72 if the picture is
  // 400 high. The toolbar starts 12px down, so 5 falls above it.
  const colorAt = (y: number) => at(Math.round(width / 2), Math.round((height * y) / 200));
  expect([colorAt(5), colorAt(36)]).toEqual(['#f8f9fa', '#ffffff']);
});
