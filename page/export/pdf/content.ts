/** What the page hands to the writer in its worker: plain data, with every picture ready to be embedded. */
import type { LayoutSettings } from '#model/account/layout';
import type { StepType } from '#model/guide/guide';
import type { EncodedPicture } from '#page/drawing/canvas';
import type { ExportLabels } from '../labels';
import type { Block } from '../rich-text/blocks';

export interface PdfStep {
  /** With its number. */
  readonly title: string;
  readonly isNumbered: boolean;
  readonly level: number;
  readonly type: StepType;
  readonly description: readonly Block[];
  readonly picture?: EncodedPicture;
  /** Where a click on the picture leads. */
  readonly link?: string;
}

export type ScriptFamily = 'NotoSansJP' | 'NotoSansSC' | 'NotoSansKR' | 'NotoSansArabic';

/** TrueType files. A family that could not be read is absent. */
export interface PdfFonts {
  readonly roboto?: Readonly<Record<'normal' | 'bold' | 'italic', Blob>>;
  /** For a language that Roboto cannot write. It has a single style. */
  readonly script?: { readonly family: ScriptFamily; readonly file: Blob };
}

export interface PdfContent {
  readonly title: string;
  readonly description: readonly Block[];
  readonly steps: readonly PdfStep[];
  readonly includeIndex: boolean;
  readonly historyLines: readonly string[];
  readonly date: string;
  readonly labels: ExportLabels;
  readonly primaryColor: string;
  readonly layout: LayoutSettings;
  readonly fonts: PdfFonts;
  readonly logo?: EncodedPicture;
  readonly coverBackground?: EncodedPicture;
  readonly contentBackground?: EncodedPicture;
  readonly icons: ReadonlyMap<StepType, EncodedPicture | undefined>;
  /** The pictures in descriptions, by address; undefined for one that could not be read. */
  readonly inlinePictures: ReadonlyMap<string, EncodedPicture | undefined>;
}
