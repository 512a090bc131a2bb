/**
 * What the page hands to the writer of a PDF, Word or PowerPoint file in its worker: plain data, with every picture
 * in the form that the writer embeds.
 */
import type { LayoutSettings } from '#model/account/layout';
import type { StepType } from '#model/guide/guide';
import type { ExportLabels } from '../labels';
import type { Block } from '../rich-text/blocks';

/** What stands around the steps: cover, header, footer and history. */
export interface DocumentFrame<Picture> {
  readonly title: string;
  readonly includeIndex: boolean;
  readonly historyLines: readonly string[];
  readonly date: string;
  readonly language: string;
  readonly isRightToLeft: boolean;
  readonly labels: ExportLabels;
  /** Six hexadecimal digits. */
  readonly primaryColor: string;
  readonly fontFamily: string;
  readonly layout: LayoutSettings;
  readonly logo?: Picture;
  readonly coverBackground?: Picture;
  readonly contentBackground?: Picture;
}

export interface DocumentStep<Picture> {
  /** With its number. */
  readonly title: string;
  readonly isNumbered: boolean;
  /** 0 for a main step; one more for a sub-step, and for each embedding. */
  readonly level: number;
  readonly type: StepType;
  readonly description: readonly Block[];
  readonly picture?: Picture;
  /** Where a click on the picture leads. */
  readonly link?: string;
}

/** The texts and steps of a document that keeps their formatting. */
export interface DocumentBody<Picture> {
  readonly description: readonly Block[];
  readonly steps: readonly DocumentStep<Picture>[];
  /** The pictures in descriptions, by address; undefined for one that could not be read. */
  readonly inlinePictures: ReadonlyMap<string, Picture | undefined>;
}
