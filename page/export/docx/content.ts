/** What the page hands to the writer in its worker: plain data, with every picture ready to be embedded. */
import type { LayoutSettings } from '#model/account/layout';
import type { Size } from '#model/geometry';
import type { StepType } from '#model/guide/guide';
import type { ExportLabels } from '../labels';
import type { Block } from '../rich-text/blocks';

export interface DocxPicture extends Size {
  readonly type: 'jpg' | 'png';
  readonly data: ArrayBuffer;
}

export interface DocxStep {
  /** With its number. */
  readonly title: string;
  /** 0 for a main step; one more for a sub-step, and for each embedding. */
  readonly level: number;
  readonly type: StepType;
  readonly description: readonly Block[];
  readonly picture?: DocxPicture;
  /** Where a click on the picture leads. */
  readonly link?: string;
}

export interface DocxContent {
  readonly title: string;
  readonly description: readonly Block[];
  readonly steps: readonly DocxStep[];
  readonly includeIndex: boolean;
  readonly historyLines: readonly string[];
  readonly date: string;
  readonly language: string;
  readonly labels: ExportLabels;
  /** Six hexadecimal digits. */
  readonly primaryColor: string;
  readonly fontFamily: string;
  readonly layout: LayoutSettings;
  readonly logo?: DocxPicture;
  readonly coverBackground?: DocxPicture;
  readonly contentBackground?: DocxPicture;
  /** The pictures in descriptions, by address; undefined for one that could not be read. */
  readonly inlinePictures: ReadonlyMap<string, DocxPicture | undefined>;
}
