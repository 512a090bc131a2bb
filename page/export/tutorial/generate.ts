/** A guide as a page that the reader clicks through, a step at a time. */
import { clickOnPicture } from '#model/guide/frames/click-on-picture';
import type { Guide } from '#model/guide/guide';
import { isStepOn } from '#model/guide/switches';
import type { ExportedFile, ExportInput } from '../contract';
import { pageFileName } from '../file-names';
import { mapInTurns } from '../in-turns';
import { webDescription } from '../web/description';
import { htmlBlob, primaryLanguage, stripHtmlForTTS, webDocument } from '../web/document';
import { json, type Markup, markup } from '../web/markup';
import { prepareScreenshots } from '../web/screenshots';
// oxlint-disable-next-line import/default -- the bundler makes this export
import script from './player/main.ts?bundled';
import type { Slide } from './player/slide';
import style from './player/tutorial.css?bundled';
import { completionScreen, introScreen, slideView } from './screens';
import { tutorialTexts } from './texts';

const QUALITY = 0.85;

export async function generateTutorial(input: ExportInput): Promise<ExportedFile> {
  const { guide, logo, primaryColor } = input;
  const config = input.options.tutorialConfig;
  const language = primaryLanguage(input.language);
  const texts = tutorialTexts(language);
  const slides = await slideRecords(guide);
  const page = webDocument({
    language,
    title: `${guide.title} - Tutorial`,
    primaryColor,
    font: 'Inter:wght@300..900',
    style,
    script,
    data: markup`{"language":${json(language)},"texts":${json(texts)},"slides":[${slides}]}`,
    bodyAttributes: config?.defaultTheme === 'light' ? markup` class="light"` : undefined,
    body: markup`${introScreen(guide.title, stripHtmlForTTS(guide.description), logo, texts)}
${slideView(logo, texts)}
${completionScreen(config, texts)}`,
  });
  return { blob: await htmlBlob(page), fileName: pageFileName(guide.title, '_tutorial.html') };
}

/** The items of a JSON list. Each is written by itself, since all the pictures at once would block the page. */
async function slideRecords(guide: Guide): Promise<Markup[]> {
  const entries = guide.steps
    .filter((step) => !isStepOn(step, 'hiddenFromExport') && step.stepType !== 'embedded_guide')
    .map((step, index) => ({ guide, step, number: index + 1 }));
  const screenshotOf = await prepareScreenshots(entries, { quality: QUALITY });
  return mapInTurns(entries, (entry) => {
    const { step, number } = entry;
    const description = webDescription(step.description);
    const slide: Slide = {
      title: step.title,
      description,
      ttsText: stripHtmlForTTS(description),
      image: screenshotOf(entry) ?? null,
      clickPoint: step.clickPoint ? clickOnPicture(step.clickPoint) : null,
      number,
    };
    return markup`${number > 1 && ','}${json(slide)}`;
  });
}
