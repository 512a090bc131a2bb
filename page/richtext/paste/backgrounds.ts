import { createContext } from '#page/drawing/canvas';

const COLORED = '[style*="color" i], font[color]';
const FILLED = '[style*="background" i], [bgcolor]';
/** Of 255. On white paper such text can hardly be read. */
const LIGHT = 180;
/** Nor can text below this be read in the dark theme, if its parts differ by less than `GRAY`. */
const DARK = 100;
const GRAY = 60;

interface Shade {
  /** Undefined if it is not opaque. */
  readonly isLight: boolean | undefined;
  readonly isNearlyBlack: boolean;
}

/**
 * Clears backgrounds and borders, which suit only their source. Light text on a dark one, such as code from an editor or
 * the head of a table, loses its colour too: it would become invisible. So does nearly black text, which is a browser's
 * copy of the default colour, unless it would take another colour from around it.
 */
export function clearBackgrounds(body: HTMLElement): void {
  const shadeOf = shadeReader();
  const isInColored = ({ parentElement: outer }: Element): boolean =>
    outer !== null && outer !== body && (Boolean(shadeOf(colorOf(outer))) || isInColored(outer));
  for (const element of body.querySelectorAll<HTMLElement>(COLORED)) {
    const shade = shadeOf(colorOf(element));
    const isForDark = shade?.isLight && shadeOf(backgroundOf(element))?.isLight === false;
    if (!isForDark && !(shade?.isNearlyBlack && !isInColored(element))) continue;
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

function colorOf(element: HTMLElement): string | null {
  return element.style.color || element.getAttribute('color');
}

function backgroundOf(element: HTMLElement): string | null {
  const filled = element.closest<HTMLElement>(FILLED);
  if (!filled) return null;
  const color = filled.style.backgroundColor || filled.getAttribute('bgcolor');
  const isClear = !color || /^(transparent|initial|inherit)$/.test(color);
  return isClear && filled.parentElement ? backgroundOf(filled.parentElement) : color;
}

/** The reader returns undefined for what is no visible colour. */
function shadeReader(): (color: string | null) => Shade | undefined {
  const context = createContext({ width: 1, height: 1 });
  const known = new Map<string, Shade | undefined>();
  return (color) => {
    if (!color) return undefined;
    if (!known.has(color)) {
      context.clearRect(0, 0, 1, 1);
      context.fillStyle = 'transparent';
      context.fillStyle = color;
      context.fillRect(0, 0, 1, 1);
      const [red = 0, green = 0, blue = 0, alpha] = context.getImageData(0, 0, 1, 1).data;
      const lightness = 0.21 * red + 0.72 * green + 0.07 * blue;
      const isGray = Math.max(red, green, blue) - Math.min(red, green, blue) < GRAY;
      const isLight = alpha === 255 ? lightness > LIGHT : undefined;
      known.set(color, alpha ? { isLight, isNearlyBlack: lightness < DARK && isGray } : undefined);
    }
    return known.get(color);
  };
}
