/** Turns the pictures of a recording into frames and steps, with or without the AI service. */
import type { TextKey } from '#locales/translate';
import { scaleAnnotation } from '#model/annotation/transform';
import type { ClickFrame, FinishedRecording } from '#model/capture/records';
import { defaultTitleKey, type DescribedFrames, frameSize, pairSteps } from '#model/capture/steps';
import type { Size } from '#model/geometry';
import type { Frame, Guide } from '#model/guide/guide';
import { timeId } from '#model/guide/time-id';
import type { Job } from '#page/hub/jobs/run-job';
import { type AiChunkDraft, generateGuideChunk } from '#page/outside/ai';
import { currentTranslation } from '#page/ui/text/translation';
import { askInChunks } from '../course/chunks';
import { aiCopy, keptPicture } from '../course/pictures';
import { transcriptOf } from './transcript';

export interface DescribeOptions {
  /** Followed by "click_" or "blank_", the time and the step's index. */
  readonly stepIdPrefix: string;
  readonly chunkSize: number;
  /** Of the copies that are sent to the AI service. */
  readonly quality: number;
  /** The first chunk asks for the guide's title, description and tags too. */
  readonly asksForHeader: boolean;
  readonly audioTooLargeMessage: TextKey;
}

/** The steps' `frameIndex` counts from the recording's first picture. */
export interface DescribedRecording extends Pick<Guide, 'steps' | 'frames' | 'renderedFrames'> {
  /** The answer to the first chunk; undefined if the service was not asked. */
  readonly firstAnswer: AiChunkDraft | undefined;
}

interface KeptFrame {
  readonly captured: ClickFrame;
  readonly frame: Frame;
  readonly rendered: Blob;
}

/** Dictated steps need the service too: it assigns what was said to the pictures. */
export function needsAi({ noAiDescriptions, withAudio }: FinishedRecording): boolean {
  return !noAiDescriptions || withAudio;
}

export function withoutAi(recording: FinishedRecording): FinishedRecording {
  return { ...recording, noAiDescriptions: true, withAudio: false };
}

export async function describeRecording(
  recording: FinishedRecording,
  job: Job,
  options: DescribeOptions,
): Promise<DescribedRecording> {
  const { t } = currentTranslation();
  const { clickFrames, videoDimensions: video } = recording.result;
  const usesAi = needsAi(recording);
  job.report({
    status: t(usesAi ? 'app.loader.compressingImages' : 'app.loader.processingSimple'),
  });
  const kept = await Promise.all(clickFrames.map((frame) => keepFrame(frame, video, job.signal)));

  const chunks = usesAi ? await askForTexts(recording, kept, job, options) : [];
  const groups: readonly DescribedFrames[] = usesAi
    ? chunks.map(({ items, answer }) => ({
        frames: items.map(({ captured }) => captured),
        texts: answer.steps,
      }))
    : [{ frames: clickFrames, texts: [] }];
  return {
    firstAnswer: chunks[0]?.answer,
    steps: pairSteps(groups, {
      video,
      idBase: `${options.stepIdPrefix}${usesAi ? 'click' : 'blank'}_${recording.id ?? timeId('')}`,
      defaultTitleOf: (frame) => t(defaultTitleKey(frame)),
    }),
    frames: kept.map(({ frame }) => (usesAi ? frame : { ...frame, isFocused: false })),
    renderedFrames: kept.map(({ rendered }) => rendered),
  };
}

async function keepFrame(
  captured: ClickFrame,
  video: Size,
  signal: AbortSignal,
): Promise<KeptFrame> {
  const rendered = await keptPicture(captured.frame, signal);
  const source = captured.sourceFrame ? await keptPicture(captured.sourceFrame, signal) : rendered;
  // Annotations are in pixels: they shrink with the picture, or a blur would slip off what it hides.
  const factor = source.width / frameSize(captured, video).width;
  const annotations = (captured.annotations ?? []).map((annotation) =>
    factor < 1 ? scaleAnnotation(annotation, { x: factor, y: factor }) : annotation,
  );
  const frame = { sourceImage: source.picture, annotations };
  return { captured, frame, rendered: rendered.picture };
}

async function askForTexts(
  recording: FinishedRecording,
  kept: readonly KeptFrame[],
  job: Job,
  { chunkSize, quality, asksForHeader, audioTooLargeMessage }: DescribeOptions,
) {
  const { language, noAiDescriptions, result } = recording;
  const copies = await Promise.all(
    kept.map(async ({ captured, rendered }) => ({
      captured,
      compressedImage: await aiCopy(
        { original: captured.frame, kept: rendered },
        job.signal,
        quality,
      ),
      clickPoint: captured.clickPoint ?? null,
      isEnterPress: captured.isEnterPress,
      isRightClick: captured.isRightClick,
      videoDimensions: frameSize(captured, result.videoDimensions),
      labelStrip: captured.labelStrip,
    })),
  );
  const transcript = await transcriptOf(recording, job, audioTooLargeMessage);
  return askInChunks(copies, job, {
    size: chunkSize,
    showsProgress: true,
    ask(frames, isFirst) {
      const isFirstChunk = isFirst && asksForHeader;
      const { signal } = job;
      return generateGuideChunk(
        frames,
        language,
        transcript,
        noAiDescriptions,
        isFirstChunk,
        signal,
      );
    },
  });
}
