/**
 * The drawing objects that lie over a frame's picture. Positions and sizes are pixels of that picture; the order
 * of a list is the order of drawing.
 */
import type { Point } from '../geometry';

interface Drawn {
  /** The time of making in milliseconds. */
  readonly id: number;
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
  /** "#rrggbb"; empty for blurred regions and pictures. */
  readonly color: string;
  readonly lineWidth: number;
  readonly hasShadow?: boolean;
}

export interface ShapeAnnotation extends Drawn {
  readonly type: 'rectangle' | 'circle';
  readonly fill: string | null;
  readonly opacity: number;
  /** Darkens everything around the shape; such a shape has no fill. */
  readonly overlay: boolean;
}

/** From (x, y) to (x + width, y + height); width and height are signed. */
export interface LineAnnotation extends Drawn {
  readonly type: 'line' | 'arrow';
}

export interface FreehandAnnotation extends Drawn {
  readonly type: 'freehand';
  readonly points: readonly Point[];
}

export interface TextAnnotation extends Drawn {
  readonly type: 'text';
  readonly text: string;
  readonly fontSize: number;
  readonly fontFamily: string;
}

export interface NumberAnnotation extends Drawn {
  readonly type: 'numbering';
  readonly number: number;
  readonly size: number;
}

/** The editor's picture of a step's click point; never drawn into the rendered frame. */
export interface ClickAnnotation extends Drawn {
  readonly type: 'clickPoint';
  /** Absent in some older frames: the box then gives the size. */
  readonly size?: number;
}

export const blurTypes = ['gaussian', 'pixelate'] as const;
export type BlurType = (typeof blurTypes)[number];

/** A "gaussian" region carries `intensity`, a "pixelate" one `pixelSize`. */
export interface BlurAnnotation extends Drawn {
  readonly type: 'blur';
  readonly blurType: BlurType;
  readonly intensity?: number;
  readonly pixelSize?: number;
}

export const zoomShapes = ['rectangle', 'circle'] as const;

export interface ZoomAnnotation extends Drawn {
  readonly type: 'areaZoom';
  readonly zoomLevel: number;
  readonly shape: (typeof zoomShapes)[number];
}

export interface ImageAnnotation<Picture = Blob> extends Drawn {
  readonly type: 'image';
  readonly src: Picture;
}

/** `Picture` is a Blob in memory; on disk and in files the same record holds another form of it. */
export type Annotation<Picture = Blob> =
  | ShapeAnnotation
  | LineAnnotation
  | FreehandAnnotation
  | TextAnnotation
  | NumberAnnotation
  | ClickAnnotation
  | BlurAnnotation
  | ZoomAnnotation
  | ImageAnnotation<Picture>;
