/**
 * The converter reads neither whether text is hidden nor which list a paragraph belongs to. So both are copied, before
 * it reads the document, into properties that it reads but does not need: a run's highlight and a paragraph's alignment.
 */
import JSZip from 'jszip';

export const HIDDEN = 'hidden';
/** Unlike text without a highlight, it is not hidden by a style either. */
const SHOWN = 'shown';

/** The parts of a document that the converter reads as text. */
const textParts = /\.(xml|rels)$|^mammoth\//i;

interface MarkedDocument {
  /** Holds, in the place of each picture, the name that `readPicture` takes. So none is packed again. */
  readonly marked: ArrayBuffer;
  readonly readPicture: (name: ArrayBuffer) => Promise<Uint8Array>;
  /** The XML that defines the styles, and the lists. */
  readonly styles: string;
  readonly lists: string;
}

export async function markUnreadProperties(file: ArrayBuffer): Promise<MarkedDocument> {
  const original = await JSZip.loadAsync(file);
  const marked = new JSZip();
  const definitions = { styles: '', lists: '' };
  for (const part of original.file(/./)) {
    const { name } = part;
    if (textParts.test(name)) {
      // The package's own conversion from and to text takes many times its memory.
      const xml = new TextDecoder().decode(await part.async('uint8array'));
      if (name.startsWith('word/styles')) definitions.styles += xml;
      if (name.startsWith('word/numbering')) definitions.lists += xml;
      marked.file(name, new TextEncoder().encode(mark(xml)));
    } else marked.file(name, name);
  }
  return {
    ...definitions,
    marked: await marked.generateAsync({ type: 'arraybuffer' }),
    async readPicture(name) {
      const picture = original.file(new TextDecoder().decode(name));
      if (!picture) throw new Error('The document lacks a picture.');
      return picture.async('uint8array');
    },
  };
}

/** It also leaves out what the converter does not need, since each tag takes memory. */
function mark(xml: string): string {
  const withHidden = xml.replaceAll(
    /<(\/?)(\w+:)(vanish|highlight|rFonts|color|spacing|sz|szCs|lang)\b([^<>]*?)\/?>/g,
    (_, end: string, w: string, name: string, attributes: string) => {
      if (end || name !== 'vanish') return '';
      return `<${w}highlight ${w}val="${isSwitchedOn(valueOf(attributes)) ? HIDDEN : SHOWN}"/>`;
    },
  );
  return withHidden.replaceAll(
    /<(\w+:)numPr>\s*(<\w+:ilvl\b[^<>]*>\s*)?<\w+:numId\b([^<>]*?)\/?>/g,
    '<$1jc$3/>$&',
  );
}

/** The start tags in this XML, each with its value or id. */
export function* elementsOf(xml: string) {
  for (const [, name = '', attributes = ''] of xml.matchAll(/<\w+:(\w+)([^<>]*)/g))
    yield { name, value: valueOf(attributes) };
}

function valueOf(attributes: string): string | undefined {
  return /:(?:val|ilvl|numId|abstractNumId|styleId)=["']([^"']*)/.exec(attributes)?.[1];
}

/** Such a property is on if it stands there without a value. */
export function isSwitchedOn(value = ''): boolean {
  return !['0', 'false', 'off'].includes(value);
}
