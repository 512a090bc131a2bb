import type { TextKey } from '#locales/translate';
import { messageOf } from '#model/errors';
import { withDetails } from '#page/ui/text/Details';
import { currentTranslation } from '#page/ui/text/translation';
import { isDiskFull } from './disk-full';

const reasons: readonly (readonly [output: RegExp, sentence: TextKey])[] = [
  [/not on whitelist|Decoder \(codec [^)]*\) not found/i, 'mediaFailure.unknownFormat'],
  [/Invalid data found|moov atom not found/i, 'mediaFailure.damagedFile'],
];

const isToolOutput = (text: string) => /ffmpeg[^]*\n/i.test(text);

/** Whether FFmpeg has given up on a file, rather than being missing or out of room. */
export function isRefusedFile(failure: unknown): boolean {
  const output = messageOf(failure);
  const isKnown = reasons.some(([pattern]) => pattern.test(output));
  return !isDiskFull(failure) && (isKnown || isToolOutput(output));
}

/** FFmpeg's output fills a screen. Its reason becomes a sentence, and the output the details of the message. */
export function explainMediaFailure(cause: unknown): unknown {
  const output = messageOf(cause);
  // A full disk also makes a file that FFmpeg then calls damaged.
  const known = isDiskFull(cause)
    ? 'mediaFailure.diskFull'
    : reasons.find(([pattern]) => pattern.test(output))?.[1];
  if (!known && !isToolOutput(output)) return cause;
  const sentence = currentTranslation().t(known ?? 'mediaFailure.unknownReason');
  return new Error(withDetails(sentence, output), { cause });
}
