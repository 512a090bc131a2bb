import type { StepType } from '#model/guide/guide';
import type { EncodedPicture } from '#page/drawing/canvas';
import type { DocumentBody, DocumentFrame, DocumentStep } from '../paged/content';

export type PdfStep = DocumentStep<EncodedPicture>;

/** For a script that Roboto cannot write. It has a single style. */
export interface ScriptFont {
  readonly family: 'NotoSansJP' | 'NotoSansSC' | 'NotoSansKR' | 'NotoSansArabic';
  readonly file: Blob;
}

/** TrueType files. A family that could not be read is absent. */
export interface PdfFonts {
  readonly roboto?: Readonly<Record<'normal' | 'bold' | 'italic', Blob>>;
  /** The document's language is written in it, Latin words included. */
  readonly script?: ScriptFont;
  /** For the words of other languages. */
  readonly foreignScripts: readonly ScriptFont[];
}

export interface PdfContent extends DocumentFrame<EncodedPicture>, DocumentBody<EncodedPicture> {
  readonly fonts: PdfFonts;
  readonly icons: ReadonlyMap<StepType, EncodedPicture | undefined>;
}
