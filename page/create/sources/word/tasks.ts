import mammoth from 'mammoth';
import { readHiddenStyles, withHiddenStyles } from './hidden-text';
import { withListNumbers, withListStarts } from './list-numbers';
import { hasMoreXmlThan, type XmlSize } from './unpacked-size';
import { HIDDEN, markUnreadProperties } from './unread-properties';
import type { WordElement } from './word-element';

/**
 * The converter needs some 30 bytes for a byte of text, and 600 for a tag. A page without memory ends, with its unsaved
 * edits.
 */
const MAX_XML: XmlSize = { bytes: 100e6, tags: 4e6 };
/**
 * In characters of their data URLs: no string can be longer. A small file can show one picture thousands of times, and
 * the converter would make all of them first.
 */
const MAX_PICTURES = 2 ** 29;

/** Old vector formats and TIFF, which browsers cannot show. */
const unshownTypes = /^image\/(x-)?(emf|wmf|tiff?)$/;

interface WordFile {
  readonly file: Blob;
  /** Stands in the place of each picture that browsers cannot show. */
  readonly missingPicture: string;
}

export const wordTasks = {
  /** Pictures are inlined as data URLs. The HTML is not sanitized. Returns undefined if the document is too large. */
  async toHtml(
    { file, missingPicture }: WordFile,
    maxPictures = MAX_PICTURES,
  ): Promise<string | undefined> {
    const arrayBuffer = await file.arrayBuffer();
    if (await hasMoreXmlThan(MAX_XML, arrayBuffer)) return undefined;
    const { marked, readPicture, styles, lists } = await markUnreadProperties(arrayBuffer);
    let pictures = 0;
    const convertImage = mammoth.images.imgElement(async (picture) => {
      if (pictures > maxPictures) return { src: '' };
      const bytes = await readPicture(await picture.readAsArrayBuffer());
      const src = `data:${picture.contentType};base64,${bytes.toBase64()}`;
      pictures += src.length;
      return { src };
    });
    const { value } = await mammoth.convertToHtml(
      { arrayBuffer: marked },
      {
        transformDocument: (document: WordElement) => {
          const shown = withoutUnshownPictures(withoutFalseHeaders(document), missingPicture);
          return withListNumbers(withHiddenStyles(shown, readHiddenStyles(styles)), lists);
        },
        convertImage,
        styleMap: `highlight[color='${HIDDEN}'] => !`,
      },
    );
    return pictures > maxPictures ? undefined : withListStarts(value);
  },
};

/**
 * The converter takes a row for a header even if its header setting is off, and some word processors write that
 * setting into every row. So a table of nothing but headers has none.
 */
function withoutFalseHeaders(element: WordElement): WordElement {
  if (!element.children) return element;
  const children = element.children.map(withoutFalseHeaders);
  const isFalse = element.type === 'table' && children.every(({ isHeader }) => isHeader);
  return {
    ...element,
    children: isFalse ? children.map((row) => ({ ...row, isHeader: false })) : children,
  };
}

function withoutUnshownPictures(element: WordElement, note: string): WordElement {
  if (element.type === 'image' && unshownTypes.test(element.contentType ?? '')) {
    const value = [note, element.altText].filter(Boolean).join(' ');
    return { type: 'text', value: `[${value}]` };
  }
  if (!element.children) return element;
  const children = element.children.map((child) => withoutUnshownPictures(child, note));
  return { ...element, children };
}
