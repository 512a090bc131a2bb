/** The page's half of the PDF export. It goes on without any picture but a step's. */
import type { StepType } from '#model/guide/guide';
import { flattenGuide } from '#model/guide/steps/flatten';
import type { ExportedDocument, ExportInput } from '../contract';
import { prepareBody, prepareFrame } from '../paged/prepare';
import { stepTypeStyles } from '../paged/step-types';
import { documentWriter } from '../paged/writer';
import {
  optional,
  type Prepared,
  prepareEach,
  prepareLogo,
  prepareStepPicture,
  reencode,
} from '../pictures';
import { readBlocks } from '../rich-text/read-blocks';
import type { PdfContent } from './content';
import { loadFonts } from './font-files';

/**
 * No icon, logo, inline or step picture is prepared wider than 1200 pixels.
 */
const PICTURE_OPTIONS = { maxWidth: 1200, quality: 0.8 };

/**
 * Created once for the module, so all PDF exports share one pool of at most two workers.
 */
const write = documentWriter<PdfContent>(
  '.pdf',
  () => new Worker(new URL('./writer/pdf.worker.ts', import.meta.url), { type: 'module' }),
);

export async function generatePdf(input: ExportInput): Promise<ExportedDocument> {
  // Frame and body don't depend on each other and are prepared together. Fonts and icons must wait
  // for both, because the text decides which fonts are fetched and the steps decide which icons.
  const [frame, body] = await Promise.all([
    prepareFrame(input, {
      logo: (url) =>
        optional('Error processing logo for PDF cover:', prepareLogo(url, PICTURE_OPTIONS)),
      background: (prepared) => optional('Error preparing a page background for PDF:', prepared),
    }),
    prepareBody(input.guide, flattenGuide(input.guide, input.allGuides), {
      readDescription: readBlocks,
      // Not wrapped in `optional` as the other pictures are, so a failure here can reject the
      // whole export.
      stepPicture: (entry, signal) => prepareStepPicture(entry, PICTURE_OPTIONS, signal),
      inlinePicture: (url) => optionalPicture(url, 'Error adding image to PDF:'),
    }),
  ]);
  // A step type without an entry in `stepTypeStyles` gets no icon, so none is requested for it.
  const types = body.steps.map((step) => step.type).filter((type) => type in stepTypeStyles);
  const [fonts, icons] = await Promise.all([
    loadFonts(input.language, textOf([frame, body])),
    prepareEach(types, prepareIcon),
  ]);
  return write({ ...frame, ...body, fonts, icons });
}

/** Leaves out the addresses of pictures: a pasted one holds the whole file, and reading that would freeze the page. */
function textOf(content: object): string {
  // `JSON.stringify` keeps letters such as Han or Arabic unescaped, so the script patterns in
  // `loadFonts` can match them. A Blob or a Map adds only `{}`.
  return JSON.stringify(content, (key, value: unknown) => (key === 'src' ? undefined : value));
}

function prepareIcon(type: StepType): Prepared {
  const url = `/assets/${type}.png`;
  return optionalPicture(url, `No se pudo cargar el icono: ${url}`);
}

function optionalPicture(url: string | null, logMessage: string): Prepared {
  return optional(logMessage, reencode(url, PICTURE_OPTIONS));
}
