/** The page's half of the PDF export: it reads descriptions and prepares pictures, and a worker writes the file. */
import { flattenGuide, type FlatStep } from '#model/guide/steps/flatten';
import { stepTypes } from '#model/guide/guide';
import { numberedTitle } from '#model/guide/steps/numbering';
import { isOn } from '#model/guide/switches';
import { youtubeWatchUrl } from '#model/guide/steps/youtube-link';
import { WorkerPool } from '#page/drawing/pool/worker-pool';
import { youtubeHosts } from '#page/outside/configuration';
import type { ExportedFile, ExportInput } from '../contract';
import { documentFileName } from '../file-names';
import { mapInTurns } from '../in-turns';
import { historyLine } from '../labels';
import { exportedHistory, visibleDescription } from '../outline';
import { prepareEach, prepareStepPicture } from '../pictures';
import { imageSources } from '../rich-text/blocks';
import { readBlocks } from '../rich-text/read-blocks';
import type { PdfContent, PdfStep } from './content';
import { loadFonts } from './font-files';
import {
  PICTURE_OPTIONS,
  prepareBackground,
  prepareIcon,
  prepareInlinePicture,
  prepareLogo,
} from './pictures';
import type { writePdf } from './writer/write-pdf';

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
  const description = readBlocks(visibleDescription(guide));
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
  return {
    title: guide.title,
    description,
    steps,
    includeIndex: isOn(guide, 'includeIndex'),
    historyLines: exportedHistory(guide).map((entry) => historyLine(entry, labels)),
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
  const pictures = await prepareEach(entries, (entry, signal) =>
    prepareStepPicture(entry, PICTURE_OPTIONS, signal),
  );
  return mapInTurns(entries, (entry) => {
    const { stepType, youtubeVideoId } = entry.step;
    return {
      title: numberedTitle(entry),
      isNumbered: entry.numbering !== '',
      level: entry.level,
      type: stepTypes.find((type) => type === stepType) ?? 'normal',
      description: readBlocks(entry.step.description),
      picture: pictures.get(entry),
      link: youtubeVideoId && youtubeWatchUrl(youtubeVideoId, youtubeHosts()),
    };
  });
}
