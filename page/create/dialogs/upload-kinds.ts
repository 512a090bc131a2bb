/** The kinds of files that the upload panel takes, and where each goes. */
import type { TextKey } from '#locales/translate';
import type { Glyph } from '#page/ui/glyphs';
import { handleBulkImportVeldFiles } from '../import-files';
import { handleImageFilesSelected } from '../sources/images';
import { runPdfImportGeneration } from '../sources/pdf';
import { handleVideoFileSelected } from '../sources/video';
import { handleDocxImport } from '../sources/word/import';

export type FileMode = 'local' | 'docx' | 'pdf' | 'images' | 'veld';
export type UploadMode = FileMode | 'youtube';

export interface UploadKind {
  /** Filters the file dialog only: dropped files are not tested. */
  readonly accept: string;
  readonly title: TextKey;
  readonly description: TextKey;
  readonly icon: Glyph;
  readonly allowMultiple?: boolean;
  /** The files are handed over without a further click. */
  readonly autoSubmit?: boolean;
  /** Never rejects. */
  receive(files: readonly [File, ...File[]]): Promise<void>;
}

export const uploadKinds: Readonly<Record<FileMode, UploadKind>> = {
  local: {
    accept: 'video/mp4,video/webm,video/quicktime,video/x-msvideo,.avi',
    title: 'creator.uploadVideoLocal',
    description: 'creator.tooltips.upload',
    icon: 'movie',
    receive: ([file]) => handleVideoFileSelected(file),
  },
  docx: {
    accept: '.docx',
    title: 'creator.importDocx',
    description: 'creator.tooltips.importDocx',
    icon: 'article',
    allowMultiple: true,
    autoSubmit: true,
    receive: handleDocxImport,
  },
  pdf: {
    accept: '.pdf',
    title: 'pdfImport.title',
    description: 'pdfImport.description',
    icon: 'picture_as_pdf',
    autoSubmit: true,
    receive: ([file]) => runPdfImportGeneration(file),
  },
  images: {
    accept: 'image/png, image/jpeg, image/jpg, image/webp',
    title: 'creator.importImages',
    description: 'creator.tooltips.importImages',
    icon: 'photo_library',
    allowMultiple: true,
    autoSubmit: true,
    receive: handleImageFilesSelected,
  },
  veld: {
    accept: '.veld,.veldb,.json',
    title: 'creator.importVeld',
    description: 'creator.tooltips.import',
    icon: 'upload',
    allowMultiple: true,
    autoSubmit: true,
    receive: handleBulkImportVeldFiles,
  },
};
