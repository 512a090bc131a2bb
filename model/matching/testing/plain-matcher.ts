import { getRegionStats, resizeGrayscaleBilinear, type GrayImage } from '../gray-image';
import type { Match } from '../match-template';

/** The definition that `matchTemplate` is held against: every window is computed from its pixels. Very slow. */
export function plainMatch(template: GrayImage, target: GrayImage): Match {
  let best = { x: 0, y: 0, score: -1, scale: 1 };
  for (const scale of [1, 0.95, 1.05, 0.9, 1.1]) {
    const width = Math.round(template.width * scale);
    const height = Math.round(template.height * scale);
    if (width < 5 || height < 5 || width > target.width || height > target.height) continue;
    const scaled = scale === 1 ? template : resizeGrayscaleBilinear(template, { width, height });
    const found = search(scaled, target);
    if (found.score > best.score) best = { ...found, scale };
    if (best.score > 0.96) break;
  }
  return best;
}

function search(template: GrayImage, target: GrayImage) {
  const { width, height } = template;
  const stats = getRegionStats(template, { x: 0, y: 0, width, height });
  let best = { x: 0, y: 0, score: -1 };
  if (stats.deviation < 1e-6) return best;

  function visit(x: number, y: number) {
    if (x < 0 || y < 0 || x + width > target.width || y + height > target.height) return;
    const { mean, deviation } = getRegionStats(target, { x, y, width, height });
    if (deviation < 1e-6) return;
    let sum = 0;
    for (let row = 0; row < height; row++) {
      for (let column = 0; column < width; column++) {
        const expected = template.values[row * width + column] ?? 0;
        const actual = target.values[(y + row) * target.width + x + column] ?? 0;
        sum += (expected - stats.mean) * (actual - mean);
      }
    }
    const score = sum / (width * height * stats.deviation * deviation);
    if (score > best.score) best = { x, y, score };
  }

  const step = Math.max(1, Math.min(12, Math.floor(Math.min(width, height) / 15)));
  for (let y = 0; y < target.height; y += step) {
    for (let x = 0; x < target.width; x += step) visit(x, y);
  }
  const radius = Math.ceil(1.5 * step);
  const centre = best;
  for (let y = centre.y - radius; y <= centre.y + radius; y++) {
    for (let x = centre.x - radius; x <= centre.x + radius; x++) visit(x, y);
  }
  return best;
}
