/** Turns a guide into an animated GIF. */
import { flattenGuide } from '#model/guide/steps/flatten';
import type { GifFrame } from '#page/drawing/gif/frames';
import { renderGif } from '#page/drawing/gif/render-gif';
import type { ExportedFile, ExportInput } from '#page/export/contract';
import { documentFileName } from '#page/export/file-names';
import { summarizeSlides, toSlide } from '../step-slides';
import { type SlideBackground, slideDesign, visibleDescription } from '../still-slides';

/**
 * Stands in for a side that the guide's video lacks, each side on its own.
 */
const DEFAULT_SIZE = { width: 1280, height: 720 };
const ENDING_MS = 3000;

/** What the user chose in the dialog. */
export interface GifOptions extends SlideBackground {
  /** Seconds, for every frame but the closing one. */
  readonly durationPerStep: number;
  /** Only on frames without a picture. Default: false. */
  readonly summarizeLongDescriptions?: boolean;
  /** Empty: no closing frame. */
  readonly endingText: string;
  /**
   * Handed to the renderer as part of the look, not read while the frames are listed.
   */
  readonly includeSubtitles: boolean;
  readonly includeStepNumbers: boolean;
}

/**
 * Lists the frames first, then renders them. The one signal goes to both stages, and a failure in
 * either lands in the catch below.
 */
export async function generateGif(
  input: ExportInput,
  options: GifOptions,
  signal: AbortSignal,
): Promise<ExportedFile> {
  const { title, videoDimensions } = input.guide;
  // `||` rather than `??`, so a side of 0 is replaced too: 0 by 900 becomes 1280 by 900.
  const look = {
    size: {
      width: videoDimensions?.width || DEFAULT_SIZE.width,
      height: videoDimensions?.height || DEFAULT_SIZE.height,
    },
    design: slideDesign(input, options),
    includeSubtitles: options.includeSubtitles,
  };
  try {
    const blob = await renderGif(await listFrames(input, options, signal), look, signal);
    return { blob, fileName: documentFileName(title, '.gif') };
  } catch (cause) {
    // An error with a message reaches the caller unchanged. Only a thrown non-error or an empty
    // message gets the general text, with the original kept as its cause.
    if (cause instanceof Error && cause.message) throw cause;
    throw new Error('Could not generate the GIF.', { cause });
  }
}

/**
 * The order of the pushes is the order in the GIF: logo, title, description, steps, ending.
 */
async function listFrames(
  { guide, allGuides, language }: ExportInput,
  options: GifOptions,
  signal: AbortSignal,
): Promise<GifFrame[]> {
  // Seconds to milliseconds: 1.5 becomes 1500.
  const durationMs = 1000 * options.durationPerStep;
  const description = visibleDescription(guide);
  let slides = flattenGuide(guide, allGuides).map((entry) => toSlide(entry, options));
  // Has to finish before the step frames are built, because it replaces the slides.
  if (options.summarizeLongDescriptions) slides = await summarizeSlides(slides, language, signal);

  const frames: GifFrame[] = [
    { kind: 'logo', durationMs },
    { kind: 'title', text: guide.title, durationMs },
  ];
  if (description) frames.push({ kind: 'description', text: description, durationMs });
  for (const slide of slides) frames.push({ kind: 'step', ...slide });
  if (options.endingText) {
    frames.push({ kind: 'ending', text: options.endingText, durationMs: ENDING_MS });
  }
  return frames;
}
