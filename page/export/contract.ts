/** What every format is given, and what a document generator returns. */
import type { LayoutSettings } from '#model/account/layout';
import type { DocumentFileName } from '#model/document-files';
import type { Guide } from '#model/guide/guide';
import type { ExportLabels } from './labels';
import type { TutorialConfig } from './tutorial/config';

/** What the user chose for one export. */
export interface ExportOptions {
  /** Whether the saved file opens by itself. Absent: as for the last export. */
  readonly autoOpen?: boolean;
  readonly exportLanguage?: string;
  /** Absent: the active template. Null: the built-in design. */
  readonly exportTemplateId?: string | null;
  readonly tutorialConfig?: TutorialConfig;
}

/** The look of an export, taken from its template. */
export interface ExportValues {
  /** A data URL. */
  readonly logo: string | null;
  readonly primaryColor: string;
  readonly layoutSettings: LayoutSettings;
}

export interface ExportInput extends ExportValues {
  /** The saved guide, or its translated copy. */
  readonly guide: Guide;
  /** The guides that it embeds, at any depth, with their pictures. They are never translated. */
  readonly allGuides: readonly Guide[];
  /** The guide is a copy in Drive that is only being shown. A local guide may have its id. */
  readonly isPreview?: boolean;
  /** The chosen export language, else the guide's, else Spanish. */
  readonly language: string;
  readonly translations: ExportLabels;
  readonly options: ExportOptions;
}

export interface ExportedFile {
  readonly blob: Blob;
  readonly fileName: string;
}

export interface ExportedDocument extends ExportedFile {
  readonly fileName: DocumentFileName;
}
