/** The still pictures around an exported video, as the PNG data URLs that the MP4 job takes. */
import type { Size } from '#model/geometry';
import type { Guide } from '#model/guide/guide';
import { isOn } from '#model/guide/switches';
import { dataUrlOf, pictureOf } from '#page/drawing/data-url';
import { runPictureTask } from '#page/drawing/pool/picture-pool';
import type { SlideDesign } from '#page/drawing/slides/design';
import type { ExportValues } from '#page/export/contract';
import { plainText } from '#page/ui/text/plain-text';

const DEFAULT_LOGO_WIDTH = 40;
const DEFAULT_ENDING_TEXT = 'Gracias por ver el video.';

/** The background that a dialog hands over. */
export type SlideBackground = Pick<
  SlideDesign,
  'gradientColor' | 'gradientTemplate' | 'backgroundImage'
>;

export function slideDesign(values: ExportValues, background: SlideBackground = {}): SlideDesign {
  return {
    primaryColor: values.primaryColor,
    logo: values.logo ? pictureOf(values.logo) : undefined,
    logoMaxWidth: values.layoutSettings.coverPage.logoMaxWidth || DEFAULT_LOGO_WIDTH,
    gradientColor: background.gradientColor,
    gradientTemplate: background.gradientTemplate,
    backgroundImage: background.backgroundImage,
  };
}

/** The text of the description slide and of its narration. Empty if there is no such slide. */
export function visibleDescription(guide: Guide): string {
  return isOn(guide, 'descriptionVisible') ? plainText(guide.description) : '';
}

/** One to three slides: logo, title, description. */
export async function generateIntroSlides(
  guide: Guide,
  design: SlideDesign,
  signal?: AbortSignal,
): Promise<string[]> {
  const input = { title: guide.title, description: visibleDescription(guide), design };
  const slides = await runPictureTask('renderIntroSlides', input, signal);
  return Promise.all(slides.map(dataUrlOf));
}

export async function generateEndingSlides(
  endingText: string,
  design: SlideDesign,
  signal?: AbortSignal,
): Promise<string[]> {
  const text = endingText.trim() || DEFAULT_ENDING_TEXT;
  return [await dataUrlOf(await runPictureTask('renderEndingSlide', { text, design }, signal))];
}

/** @param video the size of the recording in front of it */
export async function generateFrameBackground(
  video: Size,
  design: SlideDesign,
  signal?: AbortSignal,
): Promise<string> {
  return dataUrlOf(await runPictureTask('renderFrameBackground', { design, video }, signal));
}
