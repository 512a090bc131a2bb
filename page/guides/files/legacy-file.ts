/**
 * Converts the legacy line-based format, which has two base64 lines per step: the screenshot, then
 * the text as RTF.
 */
import type { UserDocument } from '#model/account/user';
import { messageOf } from '#model/errors';
import type { Frame, Guide, GuideStep } from '#model/guide/guide';
import { rtfToHtml } from '#model/guide/rtf';
import { timeId } from '#model/guide/time-id';
import { pictureOf } from '#page/drawing/data-url';
import { textsOf } from './chunks';

export async function convertLegacyVeld(
  file: File,
  user: Pick<UserDocument, 'id' | 'email'>,
): Promise<Guide> {
  const frames: Frame[] = [];
  const texts: string[] = [];
  for await (const line of linesOf(file)) {
    if (texts.length < frames.length) texts.push(line);
    else frames.push({ sourceImage: pictureOf(`data:image/png;base64,${line}`), annotations: [] });
  }
  if (!frames.length || texts.length < frames.length)
    throw new Error('Invalid legacy file format: content is empty or has an odd number of lines.');
  const ids = timeId('step_');
  const steps = texts.map((text, index) => stepOf(text, index, ids));
  const now = new Date().toISOString();
  return {
    id: timeId('guide_'),
    userId: user.id,
    name: file.name,
    title: file.name.replace(/\.[^./]*$/, ''),
    description: '',
    descriptionVisible: false,
    createdAt: now,
    modifiedAt: now,
    steps,
    frames,
    renderedFrames: frames.map((frame) => frame.sourceImage),
    videoDimensions: { width: 1920, height: 1080 },
    folderId: null,
    language: 'es-ES',
    includeIndex: false,
    tags: [],
    isFavorite: false,
    history: [{ version: 1, user: user.email, timestamp: now, action: 'created' }],
  };
}

function stepOf(line: string, frameIndex: number, ids: string): GuideStep {
  return {
    id: `${ids}_${frameIndex * 2}`,
    title: '',
    description: rtfToHtml(decoded(line, frameIndex + 1)),
    frameIndex,
    clickPoint: null,
    isNumbered: true,
    stepType: 'normal',
  };
}

function decoded(line: string, step: number): string {
  try {
    return atob(line);
  } catch (cause) {
    const message = messageOf(cause);
    throw new Error(
      `Failed to decode RTF content at step ${step}. The data may be corrupt. Error: ${message}`,
      { cause },
    );
  }
}

/** Yields the non-empty lines, with whitespace removed. */
async function* linesOf(file: Blob): AsyncGenerator<string> {
  let line = '';
  for await (const text of textsOf(file)) {
    const [first = '', ...others] = text.split(/[\r\n]/).map((part) => part.replaceAll(/\s/g, ''));
    line += first;
    for (const next of others) {
      if (line) yield line;
      line = next;
    }
  }
  if (line) yield line;
}
