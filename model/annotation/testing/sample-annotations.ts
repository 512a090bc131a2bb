/*
 * Builds complete annotations for tests from a type and a box, filling the remaining fields from
 * the default tool options.
 */
import type { Annotation } from '../annotation';
import { defaultToolOptions as options } from '../tool-options';

/**
 * Distributes over the union, and also finds a member whose `type` field allows several names.
 */
type OfType<Type, Each = Annotation> = Each extends { type: infer Types }
  ? Type extends Types
    ? Each
    : never
  : never;

const defaults = {
  rectangle: options.shape,
  circle: options.shape,
  line: options.lineal,
  arrow: options.lineal,
  freehand: { ...options.lineal, points: [] },
  text: { ...options.text, text: 'Text' },
  numbering: { ...options.numbering, number: 1, size: 64 },
  clickPoint: { ...options.clickPoint, lineWidth: 4 },
  blur: { ...options.blur, blurType: 'gaussian' },
  areaZoom: options.areaZoom,
  image: { src: new Blob([]) },
};

/**
 * Shared by the whole module, so ids differ between samples but depend on how many were made
 * before.
 */
let lastId = 0;

/** An annotation as its tool makes it, with what a test needs changed in it. */
export function sampleAnnotation<Type extends Annotation['type']>(
  type: Type,
  [x, y, width, height]: readonly [number, number, number, number],
  changes: Partial<OfType<Type>> = {},
): OfType<Type> {
  const common = { id: ++lastId, type, x, y, width, height, color: '', lineWidth: 0 };
  // Later sources win, so `changes` overrides the defaults. The copy is shallow: freehand samples
  // share one `points` array unless given their own.
  return Object.assign(common, defaults[type], changes) as unknown as OfType<Type>;
}
