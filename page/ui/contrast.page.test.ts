/*
 * Checks that text stays readable in the light and the dark theme for a range of primary colours.
 * Each pair of classes is put on a real element, and the colours the browser computes are painted
 * on a single pixel. The luminances read back from it give a ratio, which has to reach 4.5.
 */
import { expect, test } from 'vitest';
import './theme.css';

/** Class names of every text and background combination in use. */
const pairs = [
  'text-ink bg-page',
  'text-ink bg-surface',
  'text-ink bg-subtle',
  'text-ink bg-primary-soft',
  'text-muted bg-page',
  'text-muted bg-surface',
  'text-muted bg-raised',
  'text-muted bg-subtle',
  'text-muted bg-primary-soft',
  'text-muted bg-warning-soft',
  'text-on-primary bg-primary',
  'text-primary bg-page',
  'text-primary bg-surface',
  'text-primary bg-raised',
  'text-primary bg-subtle',
  'text-primary bg-primary-soft',
  'text-danger bg-page',
  'text-danger bg-raised',
  'text-danger bg-danger-soft',
  'text-success bg-success-soft',
  'text-warning bg-warning-soft',
  'text-info bg-info-soft',
  'btn btn-danger',
  'badge',
  'tag',
  'tooltip',
];

const context = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true });

/** Paints a colour over the canvas and returns the resulting luminance. */
function paint(colour: string): number {
  if (!context) throw new Error('This browser draws nothing.');
  context.fillStyle = colour;
  context.fillRect(0, 0, 1, 1);
  const [r = 0, g = 0, b = 0] = [...context.getImageData(0, 0, 1, 1).data].map((value) => {
    const part = value / 255;
    return part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * r + 0.7152 * g + 0.0722 * b;
}

function contrast(theme: string, pair: string): number {
  document.body.innerHTML = `<div class="${theme}"><b class="bg-surface"></b><b class="${pair}" style="transition: none"></b></div>`;
  const [surface, sample] = document.querySelectorAll('b');
  if (!surface || !sample) throw new Error('Nothing was drawn.');
  const { backgroundColor, color } = getComputedStyle(sample);
  // The order matters: each colour is painted over the one before, so a translucent background
  // mixes with the surface, and translucent text with the result of both.
  paint(getComputedStyle(surface).backgroundColor);
  const ground = paint(backgroundColor);
  const text = paint(color);
  // White and black give 1.05 / 0.05 = 21, equal colours give 1, and it makes no difference which
  // of the two is the text.
  return (Math.max(ground, text) + 0.05) / (Math.min(ground, text) + 0.05);
}

test.each(['#1a73e8', '#ffd54f', '#111827', '#e91e63', '#ffffff', '#000000', '#00ff00'])(
  'all text has enough contrast when the primary colour is %s',
  (primary) => {
    document.documentElement.style.setProperty('--color-primary', primary);
    // Gathers every pair that falls short, so that a failure names them all at once, as in `dark:
    // badge`.
    const faint = ['light', 'dark'].flatMap((theme) =>
      pairs.filter((pair) => contrast(theme, pair) < 4.5).map((pair) => `${theme}: ${pair}`),
    );
    expect(faint).toEqual([]);
  },
);
