/** The fonts of one document, and which of them prints a character. */
import type { jsPDF } from 'jspdf';
import type { PdfFonts } from '../content';

export interface FontChoice {
  readonly isMonospace?: boolean;
  readonly isBold?: boolean;
  readonly isItalic?: boolean;
}

type FontStyle = 'normal' | 'bold' | 'italic' | 'bolditalic';

export interface Face {
  readonly family: string;
  readonly style: FontStyle;
  /** In multiples of the font size; undefined if the face lacks the character. */
  widthOf(character: string): number | undefined;
}

/** What jsPDF keeps of a TrueType file. */
interface TrueTypeMetadata {
  characterToGlyph(code: number): number;
  widthOfGlyph(glyph: number): number;
}

const GLYPH_UNITS = 1000;
/** Windows-1252, which is all that the built-in fonts have. */
const BUILT_IN_CHARACTERS = /[ -~\xa0-\xff€‚ƒ„…†‡ˆ‰Š‹ŒŽ‘’“”•–—˜™š›œžŸ]/;

export class FontSet {
  readonly #doc: jsPDF;
  readonly #fonts: PdfFonts;
  readonly #faces = new Map<string, Face>();

  private constructor(doc: jsPDF, fonts: PdfFonts) {
    this.#doc = doc;
    this.#fonts = fonts;
  }

  static async register(doc: jsPDF, fonts: PdfFonts): Promise<FontSet> {
    const add = async (family: string, style: string, file: Blob) => {
      const name = `${family}-${style}.ttf`;
      doc.addFileToVFS(name, new Uint8Array(await file.arrayBuffer()).toBase64());
      doc.addFont(name, family, style);
    };
    for (const [style, file] of Object.entries(fonts.roboto ?? {}))
      await add('Roboto', style, file);
    for (const { family, file } of [fonts.script ?? [], fonts.foreignScripts].flat())
      await add(family, 'normal', file);
    return new FontSet(doc, fonts);
  }

  /** The faces to try for each character, best first. */
  facesFor({ isMonospace, isBold, isItalic }: FontChoice): Face[] {
    const { roboto, script, foreignScripts } = this.#fonts;
    const plainStyle = isItalic ? 'italic' : 'normal';
    const boldStyle = isItalic ? 'bolditalic' : 'bold';
    const style = isBold ? boldStyle : plainStyle;
    return [
      ...(isMonospace ? [this.#face('courier', style)] : []),
      ...(script ? [this.#face(script.family, 'normal')] : []),
      // Roboto comes without a bold italic file.
      roboto ? this.#face('Roboto', isBold ? 'bold' : style) : this.#face('helvetica', style),
      ...foreignScripts.map(({ family }) => this.#face(family, 'normal')),
    ];
  }

  #face(family: string, style: FontStyle): Face {
    const key = `${family} ${style}`;
    const face = this.#faces.get(key) ?? { family, style, widthOf: this.#measurer(family, style) };
    this.#faces.set(key, face);
    return face;
  }

  #measurer(family: string, style: FontStyle): Face['widthOf'] {
    const font = this.#doc.setFont(family, style).getFont();
    if (font.isStandardFont) {
      return (character) =>
        BUILT_IN_CHARACTERS.test(character)
          ? this.#doc.getStringUnitWidth(character, { font })
          : undefined;
    }
    const metadata = font.metadata as TrueTypeMetadata;
    return (character) => {
      // jsPDF cannot print characters beyond the basic plane.
      const glyph = character.length === 1 && metadata.characterToGlyph(character.charCodeAt(0));
      return glyph ? Math.trunc(metadata.widthOfGlyph(glyph)) / GLYPH_UNITS : undefined;
    };
  }
}
