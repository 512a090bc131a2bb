/** The page's half of the Word export. A broken picture fails it, unless it is in a description. */
import { isStepOn } from '#model/guide/switches';
import type { ExportedDocument, ExportInput } from '../contract';
import { outlineOf, type OutlineStep, visibleDescription } from '../outline';
import { type LeveledStep, prepareBody, prepareFrame } from '../paged/prepare';
import { documentWriter } from '../paged/writer';
import { optional, type Prepared, prepareLogo, prepareStepPicture, reencode } from '../pictures';
import { readBlocks } from '../rich-text/read-blocks';
import type { DocxContent, DocxPicture } from './content';

const PICTURE_OPTIONS = { maxWidth: 1280, quality: 0.85 };
const SCREENSHOT_OPTIONS = { ...PICTURE_OPTIONS, edgeColor: '#dddddd' };

/**
 * Given as a function, so `documentWriter` decides when a worker starts. The URL has to stay
 * inside `new Worker`, where Vite recognises and bundles it.
 */
const write = documentWriter<DocxContent>(
  '.docx',
  () => new Worker(new URL('./writer/docx.worker.ts', import.meta.url), { type: 'module' }),
);

export async function generateDocx(input: ExportInput): Promise<ExportedDocument> {
  // Both halves are prepared side by side, and nothing is written if either of them rejects.
  const [frame, body] = await Promise.all([
    prepareFrame(input, {
      logo: (url) => embeddable(prepareLogo(url, PICTURE_OPTIONS)),
      background: embeddable,
    }),
    prepareBody(input.guide, withLevels(outlineOf(input.guide, input.allGuides)), {
      readDescription: (html) => readBlocks(html, { showsEmptyLinks: true }),
      stepPicture: (entry, signal) =>
        embeddable(prepareStepPicture(entry, SCREENSHOT_OPTIONS, signal)),
      // `optional` keeps a broken picture in a description from rejecting the whole export.
      inlinePicture: (url) =>
        embeddable(
          optional('Failed to process embedded image in DOCX', reencode(url, PICTURE_OPTIONS)),
        ),
    }),
  ]);
  return write({ ...frame, ...body });
}

/** An embedded guide is a block with its title and description, and then its steps one level deeper. */
function withLevels(steps: readonly OutlineStep[], innerLevel?: number): LeveledStep[] {
  return steps.flatMap((entry) => {
    if (entry.isMissing) return [];
    // Inside an embedded guide the given level wins and the sub-step switch is ignored. A guide
    // embedded in a sub-step stands at level 1, and all its steps at level 2.
    const level = innerLevel ?? (isStepOn(entry.step, 'isSubStep') ? 1 : 0);
    if (!entry.embedded) return { ...entry, level };
    const { guide, steps: innerSteps } = entry.embedded;
    // Keeps the id of the embedding step, while the texts come from the embedded guide.
    const step = { id: entry.step.id, title: guide.title, description: visibleDescription(guide) };
    return [{ ...entry, step, level }, ...withLevels(innerSteps, level + 1)];
  });
}

/**
 * Takes the promise itself, so a failed preparation rejects here too, and a picture that is absent
 * stays undefined.
 */
async function embeddable(prepared: Prepared): Promise<DocxPicture | undefined> {
  const encoded = await prepared;
  if (!encoded) return undefined;
  const { picture, width, height } = encoded;
  // Whatever is not PNG is labelled `jpg`, so the preparation must deliver no third type.
  const type = picture.type === 'image/png' ? 'png' : 'jpg';
  return { type, data: await picture.arrayBuffer(), width, height };
}
