/** Reads descriptions and prepares pictures for a writer. Each format says how, and which pictures may fail. */
import { DEFAULT_LAYOUT_SETTINGS } from '#model/account/layout';
import { type Guide, stepTypes } from '#model/guide/guide';
import type { FlatStep } from '#model/guide/steps/flatten';
import { numberedTitle } from '#model/guide/steps/numbering';
import { youtubeWatchUrl } from '#model/guide/steps/youtube-link';
import { isOn } from '#model/guide/switches';
import { withoutInvalidXml } from '#model/markup';
import { youtubeHosts } from '#page/outside/configuration';
import { hexDigits } from '../colors';
import type { ExportInput } from '../contract';
import { mapInTurns } from '../in-turns';
import { historyLine } from '../labels';
import { exportedHistory, visibleDescription } from '../outline';
import { type Prepared, prepareEach, preparePageBackground } from '../pictures';
import { type Block, imageSources } from '../rich-text/blocks';
import type { DocumentBody, DocumentFrame } from './content';

/**
 * Any entry with these four fields will do, not only a flattened step.
 */
export type LeveledStep = Pick<FlatStep, 'guide' | 'step' | 'level' | 'numbering'>;

/**
 * A rule that resolves to undefined leaves its picture out; one that rejects makes prepareFrame
 * fail. So each format decides here which failures it tolerates.
 */
interface FrameRules<Picture> {
  logo(url: string | null): Promise<Picture | undefined>;
  background(prepared: Prepared): Promise<Picture | undefined>;
}

interface BodyRules<Picture> {
  readDescription(html: string): Block[];
  stepPicture(entry: LeveledStep, signal: AbortSignal): Promise<Picture | undefined>;
  inlinePicture(url: string): Promise<Picture | undefined>;
}

export async function prepareFrame<Picture>(
  input: ExportInput,
  rules: FrameRules<Picture>,
): Promise<DocumentFrame<Picture>> {
  const { guide, layoutSettings: layout, translations: labels } = input;
  const cover = layout.coverPage;
  // The three run side by side, and the names on the left must keep the order of the list.
  const [logo, coverBackground, contentBackground] = await Promise.all([
    rules.logo(input.logo),
    rules.background(preparePageBackground(cover.backgroundImage, cover.backgroundTemplateConfig)),
    rules.background(
      preparePageBackground(cover.contentBackgroundImage, cover.contentBackgroundTemplateConfig),
    ),
  ]);
  // Characters that XML forbids are removed from the texts, since office files are XML and could
  // not be opened with them. A font name that is empty afterwards gives way to the default. The
  // language test accepts "ar" and "ar-SA", but not a longer code such as "arn".
  return {
    title: withoutInvalidXml(guide.title),
    includeIndex: isOn(guide, 'includeIndex'),
    historyLines: exportedHistory(guide).map((entry) =>
      withoutInvalidXml(historyLine(entry, labels)),
    ),
    date: new Date().toLocaleDateString(),
    language: withoutInvalidXml(input.language),
    isRightToLeft: /^ar\b/.test(input.language),
    labels,
    primaryColor: hexDigits(input.primaryColor),
    fontFamily: withoutInvalidXml(layout.fontFamily) || DEFAULT_LAYOUT_SETTINGS.fontFamily,
    layout,
    logo,
    coverBackground,
    contentBackground,
  };
}

/**
 * Works in a fixed order: step pictures, then descriptions, then the pictures inside those, whose
 * addresses are known only once the descriptions have been read.
 */
export async function prepareBody<Picture>(
  guide: Guide,
  entries: readonly LeveledStep[],
  rules: BodyRules<Picture>,
): Promise<DocumentBody<Picture>> {
  // Keyed by the entry objects, so the loop below must go over the same ones.
  const pictures = await prepareEach(entries, rules.stepPicture);
  const description = rules.readDescription(visibleDescription(guide));
  const steps = await mapInTurns(entries, (entry) => {
    const { stepType, youtubeVideoId } = entry.step;
    // An unset or unknown step type becomes "normal", so writers only meet types from the list.
    return {
      title: withoutInvalidXml(numberedTitle(entry)),
      isNumbered: entry.numbering !== '',
      level: entry.level,
      type: stepTypes.find((type) => type === stepType) ?? 'normal',
      description: rules.readDescription(entry.step.description),
      picture: pictures.get(entry),
      link: youtubeVideoId && youtubeWatchUrl(youtubeVideoId, youtubeHosts()),
    };
  });
  // Includes the guide's own description, whose pictures would otherwise be absent from the map.
  const blocks = [...description, ...steps.flatMap((step) => step.description)];
  const inlinePictures = await prepareEach(imageSources(blocks), rules.inlinePicture);
  return { description, steps, inlinePictures };
}
