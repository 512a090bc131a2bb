/** Writes the document: cover, index, steps, history, and last what depends on the page count. */
import type { EncodedPicture } from '#page/drawing/canvas';
import { grey } from '../../colors';
import type { PdfContent } from '../content';
import { drawCover } from './cover';
import { type Draft, layoutText, placeHeading } from './draft';
import { Flow } from './flow';
import { CONTENT_WIDTH, MARGIN } from './geometry';
import { addHeadersAndFooters } from './header-footer';
import { addIndexLinks, drawIndex } from './step-index';
import { drawStep } from './steps';
import { Surface } from './surface';

/**
 * `room` is what `drawHistory` asks of the flow before the heading, and `lineHeight` is the step
 * from one line of the history to the next.
 */
const HISTORY = { room: 30, lineHeight: 7, style: { size: 10, color: grey(100) } };

export async function writePdf(content: PdfContent): Promise<Blob> {
  const { steps, fonts, isRightToLeft } = content;
  const surface = await Surface.create({
    title: content.title,
    fonts,
    isRightToLeft,
    pictures: picturesOf(content),
  });
  const flow = new Flow(surface, content.contentBackground);
  const column = { left: MARGIN, width: CONTENT_WIDTH, isRightToLeft };
  const draft = { content, surface, flow, column };

  drawCover(draft);
  // The index is drawn before the steps exist, so its links have no targets yet. They are kept and
  // joined to them by `addIndexLinks` below. Without an index the list is empty.
  const links = content.includeIndex && steps.length ? drawIndex(draft) : [];
  // With neither steps nor history no content page is begun, so the document does not gain an
  // empty one.
  if (steps.length || content.historyLines.length) flow.addContentPage();
  // Building the map is also what draws the steps, in their order in the array. The keys are the
  // step objects themselves, so a lookup needs the same object, not a copy.
  const targets = new Map(steps.map((step) => [step, drawStep(draft, step)]));
  if (content.historyLines.length) drawHistory(draft);
  addIndexLinks(surface, links, targets);
  addHeadersAndFooters(draft);
  return surface.finish();
}

/**
 * The room is asked for before the heading is placed, as it can only affect what comes after it.
 * One history line may be laid out as several, hence the flattening into a single list.
 */
function drawHistory(draft: Draft): void {
  const { content, flow, column } = draft;
  const placement = { column, lineHeight: HISTORY.lineHeight };
  flow.makeRoom(HISTORY.room);
  placeHeading(draft, content.labels.editHistory);
  flow.place(
    content.historyLines.flatMap((line) => layoutText(draft, line, HISTORY.style, placement)),
  );
}

/**
 * The surface is given the pictures once, when it is created, so a new kind of picture in the
 * content must be listed here too. Absent ones, such as a missing logo or a step without a
 * picture, are filtered out.
 */
function picturesOf(content: PdfContent): EncodedPicture[] {
  return [
    content.logo,
    content.coverBackground,
    content.contentBackground,
    ...content.icons.values(),
    ...content.inlinePictures.values(),
    ...content.steps.map((step) => step.picture),
  ].filter((picture) => picture !== undefined);
}
