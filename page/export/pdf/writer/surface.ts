/** The drawing operations of one document, on top of jsPDF. */
import { jsPDF } from 'jspdf';
import type { Rect } from '#model/geometry';
import type { EncodedPicture } from '#page/drawing/canvas';
import type { Rgb } from '../../colors';
import type { PdfFonts } from '../content';
import { runsRightToLeft } from '../../rich-text/runs';
import { FontSet } from './fonts';
import { ASCENT, DESCENT, MM_PER_POINT } from './geometry';
import { breakLines, type Line, type Piece, type Span } from './lines';
import type { SystemGlyph } from './system-glyphs';

export interface Position {
  /** From 1. */
  readonly page: number;
  readonly y: number;
}

const LINE_WIDTH = 0.2;
const UNDERLINE_OFFSET = 1;
const BACKGROUND_PADDING = 0.5;
/** A share of the font size. */
const STRIKE_HEIGHT = 1 / 3;

/** Lines arrive shaped and in visual order. jsPDF would shape them again, and find ligatures that are none. */
jsPDF.API.events = jsPDF.API.events.filter(([name]: [string]) => name !== 'preProcessText');
const VISUAL_ORDER = {
  isInputVisual: true,
  isOutputVisual: true,
  isInputRtl: false,
  isOutputRtl: false,
};

interface SurfaceOptions {
  readonly title: string;
  readonly fonts: PdfFonts;
  readonly isRightToLeft: boolean;
  /** All that will be drawn. */
  readonly pictures: readonly EncodedPicture[];
}

export class Surface {
  readonly #doc: jsPDF;
  readonly #fonts: FontSet;
  readonly #isRightToLeft: boolean;
  readonly #images: ReadonlyMap<Blob, { readonly bytes: Uint8Array; readonly alias: string }>;
  /** Added at the end, since their pictures take a while to encode. */
  readonly #systemGlyphs: { glyph: SystemGlyph; page: number; box: Rect }[] = [];

  private constructor(
    doc: jsPDF,
    fonts: FontSet,
    isRightToLeft: boolean,
    images: readonly (readonly [Blob, Uint8Array])[],
  ) {
    this.#doc = doc;
    this.#fonts = fonts;
    this.#isRightToLeft = isRightToLeft;
    // With an alias, a picture is stored once however often it is drawn.
    this.#images = new Map(
      images.map(([blob, bytes], index) => [blob, { bytes, alias: `picture${index}` }]),
    );
  }

  static async create(options: SurfaceOptions): Promise<Surface> {
    const { title, fonts, isRightToLeft, pictures } = options;
    const doc = new jsPDF({ unit: 'mm', format: 'a4', compress: true, putOnlyUsedFonts: true });
    doc.setProperties({ title, creator: 'VELDO' });
    const images = await Promise.all(
      pictures.map(
        async ({ picture }) => [picture, new Uint8Array(await picture.arrayBuffer())] as const,
      ),
    );
    return new Surface(doc, await FontSet.register(doc, fonts), isRightToLeft, images);
  }

  get pageCount(): number {
    return this.#doc.getNumberOfPages();
  }

  addPage(): void {
    this.#doc.addPage();
  }

  goToPage(page: number): void {
    this.#doc.setPage(page);
  }

  /** @param isSurroundingRightToLeft default: as the document */
  breakLines(
    spans: readonly Span[],
    width: number,
    isSurroundingRightToLeft: boolean = this.#isRightToLeft,
  ): Line[] {
    const text = spans.map((span) => span.text).join('');
    return breakLines(this.#fonts, spans, width, runsRightToLeft(text, isSurroundingRightToLeft));
  }

  drawLine({ pieces }: Line, left: number, y: number): void {
    let x = left;
    const placed = pieces.map((piece) => {
      const size = piece.style.size * MM_PER_POINT;
      const box = {
        x,
        y: y - ASCENT * size,
        width: piece.width,
        height: (ASCENT + DESCENT) * size,
      };
      x += piece.width;
      return { piece, box };
    });
    // Backgrounds are wider than their text, and would cover the letter before it.
    for (const { piece, box } of placed) {
      const padded = {
        ...box,
        x: box.x - BACKGROUND_PADDING,
        width: box.width + 2 * BACKGROUND_PADDING,
      };
      if (piece.style.background) this.fillRect(padded, piece.style.background);
    }
    for (const { piece, box } of placed) this.#drawPiece(piece, box, y);
  }

  #drawPiece({ text, font, style }: Piece, box: Rect, y: number): void {
    const { x, width } = box;
    const size = style.size * MM_PER_POINT;
    if ('family' in font) {
      this.#doc
        .setFont(font.family, font.style)
        .setFontSize(style.size)
        .setTextColor(...style.color)
        .text(text, x, y, VISUAL_ORDER);
    } else {
      const { pageNumber } = this.#doc.getCurrentPageInfo();
      this.#systemGlyphs.push({ glyph: font, page: pageNumber, box });
    }
    if (style.isUnderline) this.rule(x, y + UNDERLINE_OFFSET, width, style.color);
    if (style.isStrike) this.rule(x, y - STRIKE_HEIGHT * size, width, style.color);
    if (style.link) this.linkToUrl(box, style.link);
  }

  rule(x: number, y: number, width: number, color: Rgb): void {
    this.#setPen(color).line(x, y, x + width, y);
  }

  outline({ x, y, width, height }: Rect, color: Rgb): void {
    this.#setPen(color).rect(x, y, width, height, 'S');
  }

  #setPen(color: Rgb): jsPDF {
    return this.#doc.setLineWidth(LINE_WIDTH).setDrawColor(...color);
  }

  fillRect({ x, y, width, height }: Rect, color: Rgb, radius = 0): void {
    this.#doc.setFillColor(...color);
    if (radius) this.#doc.roundedRect(x, y, width, height, radius, radius, 'F');
    else this.#doc.rect(x, y, width, height, 'F');
  }

  drawPicture({ picture }: EncodedPicture, { x, y, width, height }: Rect): void {
    const image = this.#images.get(picture);
    if (!image) throw new Error('A picture of the document has not been loaded.');
    const format = picture.type === 'image/jpeg' ? 'JPEG' : 'PNG';
    // Without compression a PNG is stored as raw pixels.
    this.#doc.addImage(image.bytes, format, x, y, width, height, image.alias, 'FAST');
  }

  linkToUrl({ x, y, width, height }: Rect, address: string): void {
    // Parsing encodes the address as ASCII, which the format demands.
    const url = URL.parse(address)?.href;
    if (url) this.#doc.link(x, y, width, height, { url });
  }

  linkToPosition({ x, y, width, height }: Rect, target: Position): void {
    this.#doc.link(x, y, width, height, { pageNumber: target.page, top: target.y });
  }

  async finish(): Promise<Blob> {
    const pictures = new Map<string, Uint8Array>();
    for (const { glyph, page, box } of this.#systemGlyphs) {
      const { alias } = glyph;
      const bytes = pictures.get(alias) ?? (await glyph.draw());
      pictures.set(alias, bytes);
      this.goToPage(page);
      this.#doc.addImage(bytes, 'PNG', box.x, box.y, box.width, box.height, alias, 'FAST');
    }
    return this.#doc.output('blob');
  }
}
