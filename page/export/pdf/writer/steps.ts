import { grey, hexToRgbArray } from '../../colors';
import { stepTypeStyles } from '../../paged/step-types';
import type { PdfStep } from '../content';
import { columnAtLevel, columnOf, type Draft, layoutText } from './draft';
import { decorateFirst, gap, heightOf, type Row } from './flow';
import {
  alignedLeft,
  type Column,
  CONTENT_END_Y,
  CONTENT_START_Y,
  fitInto,
  indent,
  PAGE_WIDTH,
} from './geometry';
import { layoutRichText } from './rich-text';
import type { Position } from './surface';

const TITLE = { size: 16, lineHeight: 6.4, gap: 5 };
const ICON = { size: 5, aboveBaseline: 4, indent: 7 };
const DESCRIPTION = { baseFontSize: 12, lineHeight: 6 };
const PICTURE = {
  widthShare: 0.7,
  maxHeight: 0.4 * (CONTENT_END_Y - CONTENT_START_Y),
  borderOffset: 0.5,
  borderColor: grey(221),
  gap: 5,
};
const BOX = { margin: 10, aboveBaseline: 8, radius: 3, gap: 5 };
const STEP_GAP = 12;

/** Keeps a step on one page if it fits on one. Returns the top of the step, above its title. */
export function drawStep(draft: Draft, step: PdfStep): Position {
  const { content, surface, flow } = draft;
  const column = columnAtLevel(draft, step.level);
  const pictures = content.inlinePictures;
  const rows = [
    ...layoutTitle(draft, step, column),
    gap(TITLE.gap),
    ...layoutRichText(step.description, { ...DESCRIPTION, surface, column, pictures }),
    ...layoutPicture(draft, step, column),
    gap(STEP_GAP),
  ];
  const height = heightOf(rows);
  flow.makeRoom(height);

  const top = { page: flow.position.page, y: flow.y - BOX.aboveBaseline };
  const boxColor = stepTypeStyles[step.type]?.box;
  if (boxColor) {
    const box = {
      x: BOX.margin,
      y: top.y,
      width: PAGE_WIDTH - 2 * BOX.margin,
      height: Math.min(height - BOX.gap, CONTENT_END_Y - top.y),
    };
    surface.fillRect(box, hexToRgbArray(boxColor), BOX.radius);
  }
  flow.place(rows);
  return top;
}

function layoutTitle(draft: Draft, step: PdfStep, stepColumn: Column): Row[] {
  const { content, surface } = draft;
  const column = columnOf(step.title, stepColumn);
  const icon = content.icons.get(step.type);
  const color = hexToRgbArray(stepTypeStyles[step.type]?.title ?? content.primaryColor);
  const style = { isBold: true, size: TITLE.size, color };
  const rows = layoutText(draft, step.title, style, {
    column: indent(column, icon ? ICON.indent : 0),
    lineHeight: TITLE.lineHeight,
  });
  if (!icon) return rows;
  const place = { x: alignedLeft(column, ICON.size), width: ICON.size, height: ICON.size };
  return decorateFirst(rows, (y) =>
    surface.drawPicture(icon, { ...place, y: y - ICON.aboveBaseline }),
  );
}

function layoutPicture({ content, surface }: Draft, step: PdfStep, column: Column): Row[] {
  const { picture, link } = step;
  if (!picture) return [];
  const { width, height } = fitInto(picture, PICTURE.widthShare * column.width, PICTURE.maxHeight);
  const isCentred = (content.layout.contentImageAlignment ?? 'left') !== 'left';
  const x = alignedLeft(column, width, isCentred ? 'center' : 'start');
  const draw = (y: number) => {
    const offset = PICTURE.borderOffset;
    surface.outline(
      { x: x - offset, y: y - offset, width: width + 2 * offset, height: height + 2 * offset },
      PICTURE.borderColor,
    );
    surface.drawPicture(picture, { x, y, width, height });
    if (link) surface.linkToUrl({ x, y, width, height }, link);
  };
  return [{ room: height, advance: height + PICTURE.gap, draw }];
}
