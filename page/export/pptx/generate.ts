/** The page's half of the PowerPoint export: it reads descriptions and prepares pictures, and a worker writes the file. */
import { DEFAULT_LAYOUT_SETTINGS } from '#model/account/layout';
import { numberedTitle } from '#model/guide/steps/numbering';
import { isOn, isStepOn } from '#model/guide/switches';
import { dataUrlOf } from '#page/drawing/data-url';
import { WorkerPool } from '#page/drawing/pool/worker-pool';
import { hexDigits } from '../colors';
import type { ExportedFile, ExportInput } from '../contract';
import { documentFileName } from '../file-names';
import { mapInTurns } from '../in-turns';
import { historyLine } from '../labels';
import {
  exportedHistory,
  indexTitle,
  isIndexEntry,
  outlineOf,
  type OutlineStep,
  visibleDescription,
} from '../outline';
import {
  optional,
  type Prepared,
  prepareEach,
  preparePageBackground,
  prepareStepPicture,
  reencode,
} from '../pictures';
import type { PptxContent, PptxPicture, PptxStep } from './content';
import { htmlToText } from './html-to-text';
import type { writePptx } from './writer/write-pptx';

const PICTURE_OPTIONS = { maxWidth: 1280, quality: 0.85 };

const writers = new WorkerPool<{ writePptx: typeof writePptx }>(
  () => new Worker(new URL('./writer/pptx.worker.ts', import.meta.url), { type: 'module' }),
  { size: 2, idleTimeoutMs: 10_000 },
);

export async function generatePptx(input: ExportInput): Promise<ExportedFile> {
  const blob = await writers.run('writePptx', await prepareContent(input));
  return { blob, fileName: documentFileName(input.guide.title, '.pptx') };
}

async function prepareContent(input: ExportInput): Promise<PptxContent> {
  const { guide, layoutSettings: layout, translations: labels } = input;
  const cover = layout.coverPage;
  const outline = outlineOf(guide, input.allGuides, '.');
  const logoFailure = 'Could not load logo for PowerPoint title slide:';
  const [logo, coverBackground, contentBackground, steps] = await Promise.all([
    embeddable(optional(logoFailure, reencode(input.logo, PICTURE_OPTIONS))),
    prepareBackground(cover.backgroundImage, cover.backgroundTemplateConfig),
    prepareBackground(cover.contentBackgroundImage, cover.contentBackgroundTemplateConfig),
    prepareSteps(outline.flatMap(slideEntries)),
  ]);
  const indexLines = outline
    .filter(isIndexEntry)
    .map((entry) => `${entry.numbering}. ${indexTitle(entry)}`);
  return {
    title: guide.title,
    description: htmlToText(visibleDescription(guide)),
    indexLines: isOn(guide, 'includeIndex') ? indexLines : undefined,
    steps,
    historyLines: exportedHistory(guide).map((entry) => historyLine(entry, labels)),
    date: new Date().toLocaleDateString(),
    language: input.language,
    labels,
    primaryColor: hexDigits(input.primaryColor),
    fontFamily: layout.fontFamily || DEFAULT_LAYOUT_SETTINGS.fontFamily,
    layout,
    hasLogo: Boolean(input.logo),
    logo,
    coverBackground,
    contentBackground,
  };
}

type SlideEntry = OutlineStep & Pick<PptxStep, 'kind'>;

function slideEntries(entry: OutlineStep): SlideEntry[] {
  const { step, embedded } = entry;
  if (entry.isMissing) return [];
  if (!embedded) return [{ ...entry, kind: isStepOn(step, 'isSubStep') ? 'sub' : 'main' }];
  const { title, description } = embedded.guide;
  return [
    { ...entry, kind: 'main', step: { id: step.id, title, description } },
    ...embedded.steps.map((inner) => ({ ...inner, kind: 'inner' as const })),
  ];
}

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

function prepareBackground(...source: Parameters<typeof preparePageBackground>) {
  const failure = 'Could not load a background for PowerPoint:';
  return embeddable(optional(failure, preparePageBackground(...source)));
}

async function embeddable(prepared: Prepared): Promise<PptxPicture | undefined> {
  const encoded = await prepared;
  if (!encoded) return undefined;
  const { picture, width, height } = encoded;
  return { dataUrl: await dataUrlOf(picture), width, height };
}
