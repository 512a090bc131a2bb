import type { StepType } from '#model/guide/guide';
import type { EncodedPicture } from '#page/drawing/canvas';
import type { DocumentBody, DocumentFrame, DocumentStep } from '../paged/content';

export type PdfStep = DocumentStep<EncodedPicture>;

export type ScriptFamily = 'NotoSansJP' | 'NotoSansSC' | 'NotoSansKR' | 'NotoSansArabic';

/** TrueType files. A family that could not be read is absent. */
export interface PdfFonts {
  readonly roboto?: Readonly<Record<'normal' | 'bold' | 'italic', Blob>>;
  /** For a language that Roboto cannot write. It has a single style. */
  readonly script?: { readonly family: ScriptFamily; readonly file: Blob };
}

export interface PdfContent extends DocumentFrame<EncodedPicture>, DocumentBody<EncodedPicture> {
  readonly fonts: PdfFonts;
  readonly icons: ReadonlyMap<StepType, EncodedPicture | undefined>;
}
