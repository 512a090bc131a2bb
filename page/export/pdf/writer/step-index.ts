/** The index stands before the steps, so its links are added last, when their positions are known. */
import type { Rect } from '#model/geometry';
import { BLACK } from '../../colors';
import type { PdfStep } from '../content';
import { columnAtLevel, columnOf, type Draft, placeHeading } from './draft';
import { alignedLeft } from './geometry';
import type { Position, Surface } from './surface';

export interface IndexLink {
  /** Not its id: an embedded guide may use the same ids as its host. */
  readonly step: PdfStep;
  readonly page: number;
  readonly area: Rect;
}

const HEADING_Y = 38;
const ENTRY_STYLE = { size: 12, color: BLACK };
const LINE_HEIGHT = 7;
const ABOVE_BASELINE = LINE_HEIGHT / 1.5;

export function drawIndex(draft: Draft): IndexLink[] {
  const { content, surface, flow } = draft;
  flow.addContentPage();
  flow.y = HEADING_Y;
  placeHeading(draft, content.labels.index);

  const links: IndexLink[] = [];
  for (const step of content.steps.filter(({ isNumbered }) => isNumbered)) {
    const column = columnOf(step.title, columnAtLevel(draft, step.level));
    const lines = surface.breakLines([{ text: step.title, style: ENTRY_STYLE }], column.width);
    flow.makeRoom(lines.length * LINE_HEIGHT);
    flow.place(
      lines.map((line) => ({
        advance: LINE_HEIGHT,
        draw(y) {
          const x = alignedLeft(column, line.width);
          surface.drawLine(line, x, y);
          const area = { x, y: y - ABOVE_BASELINE, width: line.width, height: LINE_HEIGHT };
          links.push({ step, page: flow.position.page, area });
        },
      })),
    );
  }
  return links;
}

export function addIndexLinks(
  surface: Surface,
  links: readonly IndexLink[],
  targets: ReadonlyMap<PdfStep, Position>,
): void {
  for (const { step, page, area } of links) {
    const target = targets.get(step);
    surface.goToPage(page);
    if (target) surface.linkToPosition(area, target);
  }
}
