/*
 * Describes what a Word document is built from: the shared paged types, with pictures as encoded
 * bytes.
 */
import type { Size } from '#model/geometry';
import type { DocumentBody, DocumentFrame, DocumentStep } from '../paged/content';

export interface DocxPicture extends Size {
  readonly type: 'jpg' | 'png';
  readonly data: ArrayBuffer;
}

export type DocxStep = DocumentStep<DocxPicture>;

export type DocxContent = DocumentFrame<DocxPicture> & DocumentBody<DocxPicture>;
