/** Content is laid out once, as rows. Their heights are its measure, and the flow draws them onto pages. */
import type { EncodedPicture } from '#page/drawing/canvas';
import {
  type Alignment,
  alignedLeft,
  type Column,
  CONTENT_END_Y,
  CONTENT_START_Y,
  PAGE_HEIGHT,
  PAGE_WIDTH,
} from './geometry';
import type { Line } from './lines';
import type { Position, Surface } from './surface';

/** What no page break may divide: a line of text, or a picture. */
export interface Row {
  /** How far the next row lies below this one. */
  readonly advance: number;
  /** The space that must be left on the page. Default: the advance. */
  readonly room?: number;
  /** How far alignment moves a line of text from the side on which its column begins. */
  readonly shift?: number;
  draw(y: number): void;
}

export const WHOLE_PAGE = { x: 0, y: 0, width: PAGE_WIDTH, height: PAGE_HEIGHT };

export function heightOf(rows: readonly Row[]): number {
  return rows.reduce((sum, row) => sum + row.advance, 0);
}

/** How far a line's box reaches above its baseline, as a share of the line height. */
export const LINE_TOP = 0.75;

export interface LinePlacement {
  readonly column: Column;
  readonly lineHeight: number;
  readonly alignment?: Alignment;
}

export function lineRows(
  surface: Surface,
  lines: readonly Line[],
  placement: LinePlacement,
): Row[] {
  const { column, lineHeight, alignment } = placement;
  return lines.map((line) => {
    const left = alignedLeft(column, line.width, alignment);
    return {
      advance: lineHeight,
      shift: left - alignedLeft(column, line.width),
      draw: (y) => surface.drawLine(line, left, y),
    };
  });
}

/** Adds something to the first row, such as a list marker. */
export function decorateFirst(rows: readonly Row[], decorate: (y: number) => void): Row[] {
  const [first, ...others] = rows;
  if (!first) return [];
  const draw = (y: number) => {
    decorate(y);
    first.draw(y);
  };
  return [{ ...first, draw }, ...others];
}

/** Space that never opens a page. */
export function gap(height: number): Row {
  return { advance: height, room: -Infinity, draw: () => undefined };
}

export class Flow {
  /** The baseline of the next row. */
  y = CONTENT_START_Y;
  readonly #surface: Surface;
  readonly #background: EncodedPicture | undefined;

  constructor(surface: Surface, background: EncodedPicture | undefined) {
    this.#surface = surface;
    this.#background = background;
  }

  get position(): Position {
    return { page: this.#surface.pageCount, y: this.y };
  }

  addContentPage(): void {
    this.#surface.addPage();
    if (this.#background) this.#surface.drawPicture(this.#background, WHOLE_PAGE);
    this.y = CONTENT_START_Y;
  }

  /** Opens a page unless the height fits. Nothing is moved off the top of a page, since the next is no taller. */
  makeRoom(height: number): void {
    if (this.y + height > CONTENT_END_Y && this.y > CONTENT_START_Y) this.addContentPage();
  }

  place(rows: readonly Row[]): void {
    for (const row of rows) {
      this.makeRoom(row.room ?? row.advance);
      row.draw(this.y);
      this.y += row.advance;
    }
  }
}
