import type { Size } from '#model/geometry';
import type { DocumentFrame } from '../paged/content';

export interface PptxPicture extends Size {
  readonly dataUrl: string;
}

export interface PptxStep {
  /** "inner" is a step of an embedded guide. That guide's title slide is a main step without a picture. */
  readonly kind: 'main' | 'sub' | 'inner';
  /** With its number. */
  readonly title: string;
  /** Plain text. */
  readonly description: string;
  readonly picture?: PptxPicture;
}

export interface PptxContent extends DocumentFrame<PptxPicture> {
  /** Plain text. */
  readonly description: string;
  readonly indexLines: readonly string[];
  readonly steps: readonly PptxStep[];
  /** True also for a logo that could not be read. */
  readonly hasLogo: boolean;
}
