/** What the page hands to the writer in its worker: plain data, with every picture ready to be embedded. */
import type { LayoutSettings } from '#model/account/layout';
import type { Size } from '#model/geometry';
import type { ExportLabels } from '../labels';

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

export interface PptxContent {
  readonly title: string;
  readonly description: string;
  /** Absent: no index slide. */
  readonly indexLines?: readonly string[];
  readonly steps: readonly PptxStep[];
  readonly historyLines: readonly string[];
  readonly date: string;
  readonly language: string;
  readonly labels: ExportLabels;
  /** Six hexadecimal digits. */
  readonly primaryColor: string;
  readonly fontFamily: string;
  readonly layout: LayoutSettings;
  /** True also for a logo that could not be read. */
  readonly hasLogo: boolean;
  readonly logo?: PptxPicture;
  readonly coverBackground?: PptxPicture;
  readonly contentBackground?: PptxPicture;
}
