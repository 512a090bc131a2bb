/** The page's half of the PDF export: it reads descriptions and prepares pictures, and a worker writes the file. */
import { flattenGuide, type FlatStep } from '#model/guide/flatten';
import { stepTypes } from '#model/guide/guide';
import { numberedTitle } from '#model/guide/numbering';
import { isOn } from '#model/guide/switches';
import { WorkerPool } from '#page/drawing/pool/worker-pool';
import type { ExportedFile, ExportInput } from '../contract';
import { documentFileName } from '../file-names';
import { historyLine } from '../labels';
import { type Block, imageSources } from '../rich-text/blocks';
import { readBlocks } from '../rich-text/read-blocks';
import type { PdfContent, PdfStep } from './content';
import { loadFonts } from './font-files';
import {
  prepareBackground,
  prepareIcon,
  prepareInlinePicture,
  prepareLogo,
  prepareStepPicture,
} from './pictures';
import type { writePdf } from './writer/write-pdf';

const YOUTUBE_WATCH_URL = 'https://www.youtube.com/watch';

const writers = new WorkerPool<{ writePdf: typeof writePdf }>(
  () => new Worker(new URL('./writer/pdf.worker.ts', import.meta.url), { type: 'module' }),
  { size: 2, idleTimeoutMs: 10_000 },
);

export async function generatePdf(input: ExportInput): Promise<ExportedFile> {
  const blob = await writers.run('writePdf', await prepareContent(input));
  return { blob, fileName: documentFileName(input.guide.title, '.pdf') };
}

async function prepareContent(input: ExportInput): Promise<PdfContent> {
  const { guide, layoutSettings: layout, translations: labels } = input;
  const cover = layout.coverPage;
  const description = isOn(guide, 'descriptionVisible') ? readBlocks(guide.description) : [];
  const [fonts, logo, coverBackground, contentBackground, steps] = await Promise.all([
    loadFonts(input.language),
    prepareLogo(input.logo),
    prepareBackground(cover.backgroundImage, cover.backgroundTemplateConfig),
    prepareBackground(cover.contentBackgroundImage, cover.contentBackgroundTemplateConfig),
    prepareSteps(flattenGuide(guide, input.allGuides)),
  ]);
  const blocks = [...description, ...steps.flatMap((step) => step.description)];
  const [icons, inlinePictures] = await Promise.all([
    prepareEach(
      steps.map((step) => step.type),
      prepareIcon,
    ),
    prepareEach(imageSources(blocks), prepareInlinePicture),
  ]);
  const history = guide.includeHistoryInExport === false ? [] : guide.history;
  return {
    title: guide.title,
    description,
    steps,
    includeIndex: isOn(guide, 'includeIndex'),
    historyLines: history.map((entry) => historyLine(entry, labels)),
    date: new Date().toLocaleDateString(),
    labels,
    primaryColor: input.primaryColor,
    layout,
    fonts,
    logo,
    coverBackground,
    contentBackground,
    icons,
    inlinePictures,
  };
}

async function prepareSteps(entries: readonly FlatStep[]): Promise<PdfStep[]> {
  // When one picture fails, the others need not keep the pool busy.
  const controller = new AbortController();
  const [pictures, descriptions] = await Promise.all([
    Promise.all(entries.map((entry) => prepareStepPicture(entry, controller.signal))),
    readDescriptions(entries),
  ]).finally(() => controller.abort());

  return entries.map((entry, index) => {
    const { stepType, youtubeVideoId } = entry.step;
    return {
      title: numberedTitle(entry),
      isNumbered: entry.numbering !== '',
      level: entry.level,
      type: stepTypes.find((type) => type === stepType) ?? 'normal',
      description: descriptions[index] ?? [],
      picture: pictures[index],
      link: youtubeVideoId && `${YOUTUBE_WATCH_URL}?v=${encodeURIComponent(youtubeVideoId)}`,
    };
  });
}

async function readDescriptions(entries: readonly FlatStep[]): Promise<Block[][]> {
  const descriptions = [];
  for (const { step } of entries) {
    // Parsing a long guide in one go would block the page.
    await scheduler.postTask(() => undefined);
    descriptions.push(readBlocks(step.description));
  }
  return descriptions;
}

/** Prepares each distinct key once. */
async function prepareEach<Key, Result>(
  keys: readonly Key[],
  prepare: (key: Key) => Promise<Result>,
): Promise<Map<Key, Result>> {
  const entries = [...new Set(keys)].map(async (key) => [key, await prepare(key)] as const);
  return new Map(await Promise.all(entries));
}
