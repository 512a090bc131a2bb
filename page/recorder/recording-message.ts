/*
 * Converts a finished recording to plain bytes and back, one function for each side of the bridge.
 * Both have to treat the same fields: a Blob added to the result needs a line in each of them.
 */
import type {
  ClickFrame,
  FinishedRecording,
  RecorderConfig,
  RecordingMessage,
  RecordingResult,
} from '#model/capture/records';

/** Serializes a recording for the bridge, which cannot carry Blobs. */
export async function toMessage(
  result: RecordingResult,
  config: RecorderConfig,
): Promise<RecordingMessage> {
  const { file, clickFrames, ...rest } = result;
  // Picked by name, so the rest of the config, such as the source, does not travel.
  const { userId, language, noAiDescriptions, withAudio, autoFocus } = config;
  return {
    result: {
      ...rest,
      file: file && { buffer: await file.bytes(), name: file.name, type: file.type },
      clickFrames: await Promise.all(
        clickFrames.map(async (step) => ({
          ...step,
          frame: await step.frame.bytes(),
          sourceFrame: await step.sourceFrame?.bytes(),
          labelStrip: await step.labelStrip?.bytes(),
        })),
      ),
    },
    userId,
    language,
    noAiDescriptions,
    withAudio,
    autoFocus,
    insertAt: config.insertAt,
  };
}

/** Rebuilds the Blobs of a received recording. */
export function fromMessage({ result, ...options }: RecordingMessage): FinishedRecording {
  // The file is undefined if the video failed, and stays so.
  const { file, clickFrames } = result;
  return {
    ...options,
    result: {
      ...result,
      file: file && new File([file.buffer], file.name, { type: file.type }),
      clickFrames: clickFrames.map((step): ClickFrame => ({
        ...step,
        frame: pictureOf(step.frame),
        sourceFrame: step.sourceFrame && pictureOf(step.sourceFrame),
        labelStrip: step.labelStrip && new Blob([step.labelStrip]),
      })),
    },
  };
}

/**
 * Bytes carry no media type, so it is given again. The label strip is rebuilt without one.
 */
const pictureOf = (bytes: Uint8Array<ArrayBuffer>) => new Blob([bytes], { type: 'image/png' });
