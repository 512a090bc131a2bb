import { entriesOf, membersOf, stringOr, tryParseJson } from '#model/json';
import { desktop } from '../desktop';
import { explainMediaFailure } from '../media-failure';
import { type AiGuideDraft, readDraft, UNTITLED } from './answers';
import { reportFailure, requireToken } from './request';

export interface YoutubeDraft extends AiGuideDraft {
  /** Data URLs of the sampled frames, which the steps name by index. */
  readonly frames: readonly string[];
  /** Empty unless the answer names one. */
  readonly language: string;
}

/** Runs the desktop process's job that downloads a video and sends its frames to the AI service. */
export async function generateGuideFromYoutube(
  url: string,
  language: string,
  signal: AbortSignal,
): Promise<YoutubeDraft> {
  const token = await requireToken();
  try {
    const answer = await desktop.processYoutubeVideo(token, url, language, signal);
    signal.throwIfAborted();
    return readYoutubeDraft(answer);
  } catch (cause) {
    throw explainMediaFailure(reportFailure('processYoutubeVideo', cause, signal));
  }
}

function readYoutubeDraft(answer: string): YoutubeDraft {
  const { title, language, frames, steps = [] } = membersOf(tryParseJson(answer));
  const draft = readDraft(answer, { ...UNTITLED, defaultGuideTitle: '', hasFrameIndex: true });
  return {
    ...draft,
    guideTitle: draft.guideTitle || stringOr(title, ''),
    steps: draft.steps.map((step) => ({ ...step, title: step.title || UNTITLED.defaultStepTitle })),
    isUnreadable: draft.isUnreadable || !Array.isArray(steps),
    language: stringOr(language, ''),
    frames: entriesOf(frames).map((frame) => toDataUrl(stringOr(frame, ''))),
  };
}

function toDataUrl(frame: string): string {
  return frame.startsWith('data:image') ? frame : `data:image/jpeg;base64,${frame}`;
}
