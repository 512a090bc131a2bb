/** Pictures in storage format, whose Cloud editor lays them out by attributes that Server does not know. */
import type { Size } from '#model/geometry';
import { type Markup, markup } from '#page/export/web/markup';

const COLUMN_WIDTH = 760;

export interface AttachedPicture {
  readonly fileName: string;
  /** Undefined if it cannot be decoded. */
  readonly size: Size | undefined;
}

export interface Picture {
  readonly resource: Markup;
  readonly alt: string;
  readonly size: Size | undefined;
  /** As wide as the guide shows it; undefined for its own width. */
  readonly width?: number;
}

export function attachment(fileName: string): Markup {
  return markup`<ri:attachment ri:filename="${fileName}" />`;
}

/** A paragraph of its own. Cloud must not have it inside one. */
export function blockPicture(picture: Picture, isCloud: boolean): Markup {
  const { resource, size } = picture;
  const width = shownWidth(picture);
  if (!isCloud) return markup`<p><ac:image${width}${altOf(picture)}>${resource}</ac:image></p>`;
  const original =
    size && markup` ac:original-width="${size.width}" ac:original-height="${size.height}"`;
  const layout = markup` ac:align="center" ac:layout="center"`;
  const custom = width && markup` ac:custom-width="true"${width}`;
  return markup`<ac:image${layout}${original}${custom}${altOf(picture)}>${resource}</ac:image>`;
}

/** Cloud makes it as high as the line. */
export function pictureInLine(picture: Picture, isCloud: boolean): Markup {
  const layout = isCloud ? markup` ac:inline="true"` : shownWidth(picture);
  return markup`<ac:image${layout}${altOf(picture)}>${picture.resource}</ac:image>`;
}

function shownWidth({ size, width = size?.width }: Picture): Markup | undefined {
  return width ? markup` ac:width="${Math.min(Math.round(width), COLUMN_WIDTH)}"` : undefined;
}

function altOf({ alt }: Picture): Markup | undefined {
  return alt ? markup` ac:alt="${alt}"` : undefined;
}
