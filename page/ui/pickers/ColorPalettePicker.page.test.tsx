/*
 * Checks in a real browser that the palette opens clear of a small scrolling box in the window's
 * corner, closes after reporting a choice, and also closes when that box scrolls.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { ColorPalettePicker } from './ColorPalettePicker';
import '../theme.css';

test('in a corner the palette stays in the window, outside its scrolling parent, until that scrolls', async () => {
  const onChange = vi.fn();
  const screen = await render(
    <div data-testid="list" className="fixed right-0 bottom-0 size-12 overflow-auto">
      <ColorPalettePicker value="#3b82f6" onChange={onChange} />
      <div className="h-40" />
    </div>,
  );
  // Exact, because the open palette has its own `#3B82F6` button, which a match that ignores case
  // would find too.
  const swatch = screen.getByTitle('#3b82f6', { exact: true });
  const palette = screen.getByRole('group');
  await swatch.click();
  await expect
    .element(palette.getByRole('button', { pressed: true }))
    .toHaveAccessibleName('#3B82F6');
  const { right, bottom } = palette.element().getBoundingClientRect();
  // The 8 pixels are the popup's `m-2` margin. With no room below, it opens above the swatch.
  expect(right).toBeCloseTo(innerWidth - 8, 0);
  expect(bottom).toBeCloseTo(swatch.element().getBoundingClientRect().top - 8, 0);
  await palette.getByTitle('#FFF8F0').click();
  expect(onChange.mock.calls).toEqual([['#FFF8F0']]);
  await expect.element(palette).not.toBeInTheDocument();

  await swatch.click();
  await expect.element(palette).toBeVisible();
  screen.getByTestId('list').element().scrollTop = 10;
  await expect.element(palette).not.toBeInTheDocument();
});
