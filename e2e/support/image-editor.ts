import type { Page } from 'playwright-core';
import { centredView, fittingScale, toScreen } from '#model/annotation/view';
import type { Size } from '#model/geometry';
import type { Program } from './driver';

/** Waits for the image editor to show a picture of this size, and works it with the real mouse. */
export async function imageEditorOf(program: Program, page: Page, picture: Size) {
  const canvas = page.locator('[aria-modal] canvas');
  const button = (name: string) =>
    page.locator('[aria-modal]').getByRole('button', { name, exact: true });
  await canvas.waitFor();
  // A new canvas is 300 pixels wide until it is first painted.
  await page.waitForFunction(
    () => document.querySelector<HTMLCanvasElement>('[aria-modal] canvas')?.width !== 300,
  );
  return {
    button,
    press: (name: string) => program.click(button(name)),
    closed: () => canvas.waitFor({ state: 'detached' }),
    /** Through points of the fitted picture. One point makes a click. */
    async drag(...points: readonly (readonly [x: number, y: number])[]) {
      const centre = await program.placeOf(canvas);
      const { zoom, ...area } = await canvas.evaluate(({ clientWidth, clientHeight }) => ({
        width: clientWidth,
        height: clientHeight,
        zoom: devicePixelRatio,
      }));
      const view = centredView(picture, area, fittingScale(picture, area));
      const onScreen = points.map(([x, y]) => {
        const point = toScreen(view, { x, y });
        return {
          x: Math.round(centre.x + (point.x - area.width / 2) * zoom),
          y: Math.round(centre.y + (point.y - area.height / 2) * zoom),
        };
      });
      await program.drag(...onScreen);
    },
  };
}
