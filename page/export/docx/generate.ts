/** The page's half of the Word export: it reads descriptions and prepares pictures, and a worker writes the file. */
import { DEFAULT_LAYOUT_SETTINGS } from '#model/account/layout';
import { numberedTitle } from '#model/guide/steps/numbering';
import { isOn, isStepOn } from '#model/guide/switches';
import { youtubeWatchUrl } from '#model/guide/steps/youtube-link';
import { withoutInvalidXml } from '#model/markup';
import { WorkerPool } from '#page/drawing/pool/worker-pool';
import { youtubeHosts } from '#page/outside/configuration';
import { hexDigits } from '../colors';
import type { ExportedFile, ExportInput } from '../contract';
import { documentFileName } from '../file-names';
import { mapInTurns } from '../in-turns';
import { historyLine } from '../labels';
import { exportedHistory, outlineOf, type OutlineStep, visibleDescription } from '../outline';
import {
  optional,
  type Prepared,
  prepareEach,
  preparePageBackground,
  prepareStepPicture,
  reencode,
} from '../pictures';
import { type Block, imageSources } from '../rich-text/blocks';
import { readBlocks } from '../rich-text/read-blocks';
import type { DocxContent, DocxPicture, DocxStep } from './content';
import type { writeDocx } from './writer/write-docx';

const PICTURE_OPTIONS = { maxWidth: 1280, quality: 0.85 };
const SCREENSHOT_OPTIONS = { ...PICTURE_OPTIONS, edgeColor: '#dddddd' };

const writers = new WorkerPool<{ writeDocx: typeof writeDocx }>(
  () => new Worker(new URL('./writer/docx.worker.ts', import.meta.url), { type: 'module' }),
  { size: 2, idleTimeoutMs: 10_000 },
);

export async function generateDocx(input: ExportInput): Promise<ExportedFile> {
  const blob = await writers.run('writeDocx', await prepareContent(input));
  return { blob, fileName: documentFileName(input.guide.title, '.docx') };
}

async function prepareContent(input: ExportInput): Promise<DocxContent> {
  const { guide, layoutSettings: layout, translations: labels } = input;
  const cover = layout.coverPage;
  const description = readDescription(visibleDescription(guide));
  const [logo, coverBackground, contentBackground, steps] = await Promise.all([
    embeddable(reencode(input.logo, PICTURE_OPTIONS)),
    embeddable(preparePageBackground(cover.backgroundImage, cover.backgroundTemplateConfig)),
    embeddable(
      preparePageBackground(cover.contentBackgroundImage, cover.contentBackgroundTemplateConfig),
    ),
    prepareSteps(withLevels(outlineOf(guide, input.allGuides))),
  ]);
  const blocks = [...description, ...steps.flatMap((step) => step.description)];
  const inlinePictures = await prepareEach(imageSources(blocks), (src) =>
    embeddable(
      optional('Failed to process embedded image in DOCX', reencode(src, PICTURE_OPTIONS)),
    ),
  );
  return {
    title: withoutInvalidXml(guide.title),
    description,
    steps,
    includeIndex: isOn(guide, 'includeIndex'),
    historyLines: exportedHistory(guide).map((entry) =>
      withoutInvalidXml(historyLine(entry, labels)),
    ),
    date: new Date().toLocaleDateString(),
    language: withoutInvalidXml(input.language),
    labels,
    primaryColor: hexDigits(input.primaryColor),
    fontFamily: withoutInvalidXml(layout.fontFamily) || DEFAULT_LAYOUT_SETTINGS.fontFamily,
    layout,
    logo,
    coverBackground,
    contentBackground,
    inlinePictures,
  };
}

type LeveledStep = OutlineStep & { readonly level: number };

/** An embedded guide is a block with its title and description, and then its steps one level deeper. */
function withLevels(steps: readonly OutlineStep[], innerLevel?: number): LeveledStep[] {
  return steps.flatMap((entry) => {
    if (entry.isMissing) return [];
    const level = innerLevel ?? (isStepOn(entry.step, 'isSubStep') ? 1 : 0);
    if (!entry.embedded) return { ...entry, level };
    const { guide, steps: innerSteps } = entry.embedded;
    const step = { id: entry.step.id, title: guide.title, description: visibleDescription(guide) };
    return [{ ...entry, step, level }, ...withLevels(innerSteps, level + 1)];
  });
}

async function prepareSteps(entries: readonly LeveledStep[]): Promise<DocxStep[]> {
  const pictures = await prepareEach(entries, (entry, signal) =>
    embeddable(prepareStepPicture(entry, SCREENSHOT_OPTIONS, signal)),
  );
  return mapInTurns(entries, (entry) => {
    const { stepType, description, youtubeVideoId } = entry.step;
    return {
      title: withoutInvalidXml(numberedTitle(entry)),
      level: entry.level,
      type: stepType ?? 'normal',
      description: readDescription(description),
      picture: pictures.get(entry),
      link: youtubeVideoId && youtubeWatchUrl(youtubeVideoId, youtubeHosts()),
    };
  });
}

function readDescription(html: string): Block[] {
  return readBlocks(html, { showsEmptyLinks: true });
}

async function embeddable(prepared: Prepared): Promise<DocxPicture | undefined> {
  const encoded = await prepared;
  if (!encoded) return undefined;
  const { picture, width, height } = encoded;
  const type = picture.type === 'image/png' ? 'png' : 'jpg';
  return { type, data: await picture.arrayBuffer(), width, height };
}
