/*
 * Feeds sample messages to `explainMediaFailure`: recognised failures become one sentence with the
 * full output as details, and other messages come back as the same error object.
 */
import { expect, test } from 'vitest';
import { splitDetails } from '#page/ui/text/Details';
import { explainMediaFailure } from './media-failure';

const exit = (output: string) =>
  `ffmpeg process exited with code 1. Error: ffmpeg version 7\n${output}`;

// The first output also matches the pattern for damaged files, so it shows that a full disk takes
// precedence. The last matches no known reason and gets the general sentence.
test.each([
  [exit('av_interleaved_write_frame(): No space left on device\nInvalid data found'), 'no room'],
  ['ENOSPC: no space left on device, write', 'no room'],
  [exit('moov atom not found\na.mp4: Invalid data found when processing input'), 'damaged'],
  [exit("Format not on whitelist 'mov'\na.avi: Invalid argument"), 'not supported'],
  [exit('Conversion failed!'), 'video tool has failed'],
])('%j becomes a sentence, and stays as the details', (output, sentence) => {
  const error = explainMediaFailure(new Error(output)) as Error;
  const [summary, details] = splitDetails(error.message);
  expect(summary).toContain(sentence);
  expect(summary).not.toContain('\n');
  expect(details).toBe(output);
});

// The first has no line break after "ffmpeg", and the second never names it, so neither counts as
// tool output.
test.each([
  'Failed to start ffmpeg. Install ffmpeg (brew install ffmpeg).',
  'Proxy Error (500):\n<html>',
])('%j stays as it is', (message) => {
  const error = new Error(message);
  expect(explainMediaFailure(error)).toBe(error);
});
