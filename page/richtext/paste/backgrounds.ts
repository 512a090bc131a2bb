import { createContext } from '#page/drawing/canvas';

const COLORED = '[style*="color" i], font[color]';
const FILLED = '[style*="background" i], [bgcolor]';
/** Of 255. On white paper such text can hardly be read. */
const LIGHT = 180;

/**
 * Clears backgrounds and borders, which suit only their source. Light text on a dark one, such as code from an editor or
 * the head of a table, loses its colour too: it would become invisible.
 */
export function clearBackgrounds(body: HTMLElement): void {
  const isLight = lightnessTest();
  for (const element of body.querySelectorAll<HTMLElement>(COLORED)) {
    if (!isLight(element.style.color || element.getAttribute('color'))) continue;
    if (isLight(backgroundOf(element)) !== false) continue;
    element.style.removeProperty('color');
    element.removeAttribute('color');
  }
  for (const element of body.querySelectorAll<HTMLElement>('[style], [bgcolor]')) {
    element.removeAttribute('bgcolor');
    for (const name of Array.from(element.style)) {
      if (/^(background|border)/.test(name)) element.style.removeProperty(name);
    }
    if (element.style.length === 0) element.removeAttribute('style');
  }
}

function backgroundOf(element: HTMLElement): string | null {
  const filled = element.closest<HTMLElement>(FILLED);
  if (!filled) return null;
  const color = filled.style.backgroundColor || filled.getAttribute('bgcolor');
  const isClear = !color || /^(transparent|initial|inherit)$/.test(color);
  return isClear && filled.parentElement ? backgroundOf(filled.parentElement) : color;
}

/** The test returns undefined for what is no opaque colour. */
function lightnessTest(): (color: string | null) => boolean | undefined {
  const context = createContext({ width: 1, height: 1 });
  const known = new Map<string, boolean | undefined>();
  return (color) => {
    if (!color) return undefined;
    if (!known.has(color)) {
      context.clearRect(0, 0, 1, 1);
      context.fillStyle = 'transparent';
      context.fillStyle = color;
      context.fillRect(0, 0, 1, 1);
      const [red = 0, green = 0, blue = 0, alpha] = context.getImageData(0, 0, 1, 1).data;
      const lightness = 0.21 * red + 0.72 * green + 0.07 * blue;
      known.set(color, alpha === 255 ? lightness > LIGHT : undefined);
    }
    return known.get(color);
  };
}
