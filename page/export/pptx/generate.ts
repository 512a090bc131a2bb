/** The page's half of the PowerPoint export. It goes on without any picture but a step's. */
import { numberedTitle } from '#model/guide/steps/numbering';
import { isStepOn } from '#model/guide/switches';
import { dataUrlOf } from '#page/drawing/data-url';
import type { ExportedDocument, ExportInput } from '../contract';
import { mapInTurns } from '../in-turns';
import {
  indexTitle,
  isIndexEntry,
  outlineOf,
  type OutlineStep,
  visibleDescription,
} from '../outline';
import { prepareFrame } from '../paged/prepare';
import { documentWriter } from '../paged/writer';
import { optional, type Prepared, prepareEach, prepareLogo, prepareStepPicture } from '../pictures';
import type { PptxContent, PptxPicture, PptxStep } from './content';
import { htmlToText } from './html-to-text';

/**
 * Shared by the logo and the step pictures, so a change affects both. For an SVG logo the width is
 * also the size at which it is drawn.
 */
const PICTURE_OPTIONS = { maxWidth: 1280, quality: 0.85 };

/**
 * The worker is created in a function, so loading this module starts none. Bundlers find the
 * worker's file by this literal `new URL` inside `new Worker`, so it must not be moved into a
 * variable.
 */
const write = documentWriter<PptxContent>(
  '.pptx',
  () => new Worker(new URL('./writer/pptx.worker.ts', import.meta.url), { type: 'module' }),
);

/**
 * The frame and the steps are prepared side by side, and the writer starts when both are complete.
 * A step picture that fails rejects the whole export, whereas `optional` turns a failed logo or
 * background into undefined.
 */
export async function generatePptx(input: ExportInput): Promise<ExportedDocument> {
  const outline = outlineOf(input.guide, input.allGuides, '.');
  const [frame, steps] = await Promise.all([
    prepareFrame(input, {
      // The logo arrives as an address and is loaded here, while a background arrives as a promise
      // that is already under way.
      logo: (url) =>
        embeddable(
          optional(
            'Could not load logo for PowerPoint title slide:',
            prepareLogo(url, PICTURE_OPTIONS),
          ),
        ),
      background: (prepared) =>
        embeddable(optional('Could not load a background for PowerPoint:', prepared)),
    }),
    prepareSteps(outline.flatMap(slideEntries)),
  ]);
  // `hasLogo` is taken from the input, not from the frame, so a logo that failed to load still
  // counts and the title slide keeps its place free.
  return write({
    ...frame,
    description: htmlToText(visibleDescription(input.guide)),
    indexLines: outline
      .filter(isIndexEntry)
      .map((entry) => `${entry.numbering}. ${indexTitle(entry)}`),
    steps,
    hasLogo: Boolean(input.logo),
  });
}

type SlideEntry = OutlineStep & Pick<PptxStep, 'kind'>;

/**
 * Gives the slides of one outline entry. A missing guide gives none and an ordinary step one. An
 * embedded guide with three steps gives four: its title slide as "main", then three "inner" ones.
 */
function slideEntries(entry: OutlineStep): SlideEntry[] {
  const { step, embedded } = entry;
  if (entry.isMissing) return [];
  if (!embedded) return [{ ...entry, kind: isStepOn(step, 'isSubStep') ? 'sub' : 'main' }];
  const { title, description } = embedded.guide;
  // The title slide keeps the entry's numbering, but its step is built anew from the embedded
  // guide's title and description, so nothing else of the original step except its id gets
  // through.
  return [
    { ...entry, kind: 'main', step: { id: step.id, title, description } },
    ...embedded.steps.map((inner) => ({ ...inner, kind: 'inner' as const })),
  ];
}

/**
 * The entry objects are the keys of the picture map, compared by identity. Both passes must
 * therefore go over the same objects, as a copied entry would find no picture.
 */
async function prepareSteps(entries: readonly SlideEntry[]): Promise<PptxStep[]> {
  const pictures = await prepareEach(entries, ({ guide, step }, signal) => {
    // A slide does not link to the video, so it shows no play button.
    const still = { guide, step: { ...step, youtubeVideoId: undefined } };
    return embeddable(prepareStepPicture(still, PICTURE_OPTIONS, signal));
  });
  return mapInTurns(entries, (entry) => ({
    kind: entry.kind,
    title: numberedTitle(entry),
    description: htmlToText(entry.step.description),
    picture: pictures.get(entry),
  }));
}

/**
 * Turns the blob into a data URL, which the slide library takes as it is, and keeps the size for
 * the layout. Undefined passes through, and so does a rejection.
 */
async function embeddable(prepared: Prepared): Promise<PptxPicture | undefined> {
  const encoded = await prepared;
  if (!encoded) return undefined;
  const { picture, width, height } = encoded;
  return { dataUrl: await dataUrlOf(picture), width, height };
}
