/*
 * Defines the settings a tool passes to what it draws, and their starting values. Types that are
 * drawn alike share one group, so a new colour in `lineal` counts for lines, arrows and freehand
 * strokes together.
 */
import type { ZoomAnnotation } from './annotation';

export const CLICK_POINT_DEFAULT_SIZE = 90;

/**
 * The `as const` keeps each name as a literal type and makes the list read-only for the compiler.
 */
export const standardFonts = [
  'Arial',
  'Verdana',
  'Times New Roman',
  'Courier New',
  'Georgia',
  'Helvetica',
  'Tahoma',
  'Trebuchet MS',
] as const;

interface StrokeOptions {
  readonly color: string;
  readonly lineWidth: number;
  readonly hasShadow: boolean;
}

/** The values that new annotations take, by category of tool. */
export interface ToolOptions {
  /** Rectangles and circles. */
  readonly shape: StrokeOptions & {
    readonly fill: string | null;
    readonly opacity: number;
    readonly overlay: boolean;
  };
  /** Lines, arrows and freehand strokes. */
  readonly lineal: StrokeOptions;
  readonly numbering: { readonly color: string; readonly hasShadow: boolean };
  readonly clickPoint: { readonly color: string };
  readonly text: {
    readonly color: string;
    readonly fontSize: number;
    readonly hasShadow: boolean;
    /**
     * Accepts any string, not just a name from `standardFonts`.
     */
    readonly fontFamily: string;
  };
  readonly blur: { readonly intensity: number; readonly pixelSize: number };
  /**
   * Taking these two types from the annotation makes the compiler check the defaults below
   * whenever they change there.
   */
  readonly areaZoom: StrokeOptions & Pick<ZoomAnnotation, 'zoomLevel' | 'shape'>;
}

/**
 * Line widths and font sizes are in picture pixels, since `scaleAnnotation` scales them with the
 * picture.
 */
export const defaultToolOptions: ToolOptions = {
  shape: {
    color: '#ef4444',
    lineWidth: 8,
    fill: null,
    opacity: 0.4,
    overlay: false,
    hasShadow: false,
  },
  lineal: { color: '#ef4444', lineWidth: 8, hasShadow: false },
  numbering: { color: '#3b82f6', hasShadow: false },
  clickPoint: { color: '#4ade80' },
  text: { color: '#202124', fontSize: 48, hasShadow: false, fontFamily: 'Arial' },
  blur: { intensity: 10, pixelSize: 10 },
  areaZoom: { color: '#ef4444', lineWidth: 4, zoomLevel: 2, shape: 'rectangle', hasShadow: false },
};
