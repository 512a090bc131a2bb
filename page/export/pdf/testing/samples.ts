/** The page's half of `e2e/share/pdf-document.test.ts`: documents for other programs to read. */
import { DEFAULT_LAYOUT_SETTINGS, type LayoutSettings } from '#model/account/layout';
import type { Guide } from '#model/guide/guide';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { brokenPicture } from '#page/drawing/testing/pixels';
import type { ExportInput } from '../../contract';
import { getExportTranslations } from '../../labels';
import { testExportInput } from '../../testing/test-guide';
import { generatePdf } from '../generate';

let cached: Promise<ExportInput> | undefined;

async function base64Of(input: ExportInput): Promise<string> {
  const { blob } = await generatePdf(input);
  return new Uint8Array(await blob.arrayBuffer()).toBase64();
}

/** The common test guide. */
export async function fullDocument(layoutSettings?: LayoutSettings): Promise<string> {
  const input = await (cached ??= testExportInput());
  return base64Of({ ...input, layoutSettings: layoutSettings ?? DEFAULT_LAYOUT_SETTINGS });
}

/** A guide of its own, whose steps may show the test guide's frames. */
export async function documentOf(changes: Partial<Guide>): Promise<string> {
  const input = await (cached ??= testExportInput());
  const language = changes.language ?? input.language;
  const renderedFrames = [...input.guide.renderedFrames, brokenPicture];
  const guide = sampleGuide({ renderedFrames, ...changes });
  return base64Of({ ...input, guide, language, translations: getExportTranslations(language) });
}
