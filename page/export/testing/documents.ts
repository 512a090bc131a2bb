/** The page's half of the tests and the benchmark that hand exported documents to other programs. */
import type { Guide } from '#model/guide/guide';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { brokenPicture } from '#page/drawing/testing/pixels';
import { timed } from '#page/ui/testing/timed';
import type { ExportInput } from '../contract';
import { generateDocx } from '../docx/generate';
import { generateHtml, getHtmlContent } from '../html/generate';
import { getExportTranslations } from '../labels';
import { generateMarkdown } from '../markdown/generate';
import { generatePdf } from '../pdf/generate';
import { longGuideInput } from '../pdf/testing/load';
import { generatePptx } from '../pptx/generate';
import { generateTutorial } from '../tutorial/generate';
import { testExportInput } from './test-guide';

/**
 * The keys are the format names that `exportAs` and `measure` accept, since `Format` is derived
 * from them. Each entry takes an `ExportInput` and resolves to an object with a `blob`.
 */
export const generators = {
  pdf: generatePdf,
  docx: generateDocx,
  pptx: generatePptx,
  html: generateHtml,
  markdown: generateMarkdown,
  tutorial: generateTutorial,
  // `getHtmlContent` gives the content itself, so it is wrapped in a blob to fit the other
  // entries.
  publication: async (input: ExportInput) => ({
    blob: new Blob([await getHtmlContent(input, { forPublication: true })]),
  }),
};
type Format = keyof typeof generators;

/**
 * The promise is kept rather than its result, so calls that overlap share one drawing of the
 * pictures.
 */
let testInput: Promise<ExportInput> | undefined;
let longInput: Promise<ExportInput> | undefined;

/**
 * A file in Base64.
 * @param guide replaces the test guide. Its steps may show that guide's frames, and a broken one after them.
 */
export async function exportAs(
  format: Format,
  guide?: Partial<Guide>,
  changes: Partial<ExportInput> = {},
): Promise<string> {
  const input = await (testInput ??= testExportInput());
  // The test guide has six frames, 0 to 5, so the broken picture is found at index 6.
  const renderedFrames = [...input.guide.renderedFrames, brokenPicture];
  const language = guide?.language ?? input.language;
  // The order of the spreads matters: `changes` comes last and wins over the guide and
  // translations set here.
  const { blob } = await generators[format]({
    ...input,
    language,
    translations: getExportTranslations(language),
    ...(guide && { guide: sampleGuide({ renderedFrames, ...guide }) }),
    ...changes,
  });
  return new Uint8Array(await blob.arrayBuffer()).toBase64();
}

/**
 * The input is built before the clock starts, so its pictures do not count. It is also kept: the
 * first call's `stepCount` decides the guide for all later calls.
 */
export async function measure(format: Format, stepCount: number) {
  const input = await (longInput ??= longGuideInput(stepCount));
  let bytes = 0;
  const timing = await timed(async () => {
    bytes = (await generators[format](input)).blob.size;
  });
  return { ...timing, bytes };
}
