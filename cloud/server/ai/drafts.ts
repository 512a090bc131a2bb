/** Guides that are drafted from what a request contains. An empty title lets the page choose one. */
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { stripSize } from '#model/capture/label-strip';
import { defaultTitleKey } from '#model/capture/steps';
import { messageOf } from '#model/errors';
import { entriesOf, membersOf, stringOr } from '#model/json';
import { escapeMarkup } from '#model/markup';
import { type Log, ServiceError } from '../service-error';
import { splitIntoPassages } from './passages';
import type { ReaderThread } from './readers/reader-thread';
import { catalogueFor, textsFor } from './texts';

export interface Context {
  readonly labelReader: ReaderThread;
  readonly pdfReader: ReaderThread;
  /** Aborted when the client has gone. */
  readonly signal: AbortSignal;
  readonly log: Log;
}

type Payload = Readonly<Record<string, unknown>>;

/**
 * The description is markup, while the title is plain text. `frameIndex` is a position in the
 * request's own list of pictures or video frames; steps of a recording leave it out and follow
 * their frames one to one.
 */
interface Step {
  readonly title: string;
  readonly description: string;
  readonly frameIndex?: number;
}

/**
 * Only a web page supplies a guide title.
 */
interface Draft {
  readonly guideTitle?: string;
  readonly steps: readonly Step[];
}

/**
 * Builds steps from the payload alone, without an AI service. An action that isn't listed is
 * rejected as unimplemented.
 */
export async function draftFor(action: string, payload: Payload, context: Context): Promise<Draft> {
  switch (action) {
    case 'generateGuideChunk':
      return fromRecording(payload, context);
    case 'generateVideoChunk':
      return fromVideo(payload);
    case 'generateGuideFromImages':
      return { steps: pictureSteps(requireList(payload, 'images'), payload.language) };
    case 'generateGuideFromWebpage':
      return fromWebpage(payload);
    case 'generateGuideFromPdf':
      return fromPdf(payload, context);
    default:
      throw new ServiceError('UNIMPLEMENTED', 'This needs an AI service, and none is set up.');
  }
}

async function fromRecording(payload: Payload, context: Context): Promise<Draft> {
  const steps: Step[] = [];
  // Labels are read one at a time, and a frame without a readable label still gets its step, so
  // the steps keep the number and order of the frames.
  for (const frame of requireList(payload, 'frames')) {
    const label = await readLabel(frame, context);
    steps.push({ title: pressTitle(frame, label, payload.language), description: '' });
  }
  return { steps };
}

/** A failed reading costs the step its label, but must not cost the user the recording. */
async function readLabel(frame: unknown, { labelReader, signal, log }: Context) {
  const { image, clickPoint, isEnterPress, videoDimensions, labelStrip } = membersOf(frame);
  // Without a click there is no label to look for, and `pressTitle` then uses a default title.
  if (!clickPoint || isEnterPress) return undefined;
  const { x, y } = membersOf(clickPoint);
  const click = {
    image: stringOr(image, ''),
    point: { x: Number(x), y: Number(y) },
    capturedWidth: Number(membersOf(videoDimensions).width),
    labelStrip: stringOr(labelStrip, ''),
  };
  try {
    // Within the `try`, so that a folder that cannot be written to costs a label and not the whole
    // draft.
    await keepStrip(click.labelStrip);
    return await labelReader.run('clickLabel', click, signal);
  } catch (error) {
    // An abort ends up here too. It must be thrown again, or the loop would go on through the
    // remaining frames for a client that has gone.
    signal.throwIfAborted();
    log(`The label at a click could not be read: ${messageOf(error)}`);
    return undefined;
  }
}

/**
 * Tells apart strips that are written in the same millisecond.
 */
let keptStrips = 0;

/** For development: keeps what a label is read from, so that a wrong one can be reproduced. */
async function keepStrip(labelStrip: string): Promise<void> {
  const folder = process.env.VELDO_LABEL_STRIPS;
  if (!folder || !labelStrip) return;
  await mkdir(folder, { recursive: true });
  // A binary PGM header: width, height and the highest grey value, followed by one byte per pixel.
  // The strip must therefore hold the width times twice `stripSize.height` bytes.
  const header = `P5\n${stripSize.width} ${2 * stripSize.height}\n255\n`;
  const picture = Buffer.concat([Buffer.from(header), Buffer.from(labelStrip, 'base64')]);
  await writeFile(join(folder, `${Date.now()}-${++keptStrips}.pgm`), picture);
}

/**
 * Falls back in steps: no label gives the default title for the kind of press, and a language
 * without a catalogue gives just the label in quotes, such as “Save”. Otherwise the label is put
 * into a translated sentence.
 */
function pressTitle(frame: unknown, label: string | undefined, locale: unknown): string {
  const t = textsFor(locale);
  const press = membersOf(frame);
  if (!label) return t(defaultTitleKey(press));
  if (!catalogueFor(locale)) return `“${label}”`;
  return t(press.isRightClick ? 'aiService.rightClickLabel' : 'aiService.clickLabel', label);
}

/** A chunk doesn't know its place in the video, so its steps have no numbers. */
function fromVideo(payload: Payload): Draft {
  const title = textsFor(payload.language)('app.steps.capturedStepTitle');
  const frames = requireList(payload, 'frames');
  // The frames themselves are not looked at. The index starts from 0 in each chunk.
  return { steps: frames.map((_, frameIndex) => ({ title, description: '', frameIndex })) };
}

/** Where a picture stood in the text is unknown, so the pictures follow it. */
function fromWebpage({ pageContent, language }: Payload): Draft {
  const t = textsFor(language);
  const { title, textContent, images } = membersOf(pageContent);
  const textSteps = splitIntoPassages(stringOr(textContent, '')).map((passage, index) => ({
    title: t('app.steps.autoStepTitle', index + 1),
    description: paragraph(passage),
  }));
  // `frameIndex` counts within `images`, not within the steps: after three passages, the first
  // picture is the fourth step but has index 0.
  const steps = [...textSteps, ...pictureSteps(entriesOf(images), language)];
  if (steps.length === 0)
    throw new ServiceError('INVALID_ARGUMENT', 'The page has neither text nor pictures.');
  return { guideTitle: stringOr(title, ''), steps };
}

async function fromPdf(payload: Payload, { pdfReader, signal }: Context): Promise<Draft> {
  const t = textsFor(payload.language);
  const pages = await pdfReader
    .run('pdfText', stringOr(payload.pdfData, ''), signal)
    .catch((cause: unknown) => {
      throw new ServiceError('INVALID_ARGUMENT', `The PDF cannot be read: ${messageOf(cause)}`);
    });
  // One page with text is enough to go on. A document with no pages at all is refused here as
  // well.
  if (pages.every((paragraphs) => paragraphs.length === 0))
    throw new ServiceError('UNIMPLEMENTED', 'A PDF without a text layer needs an AI service.');
  // Pages without text keep a step with an empty description, so that the number in a title is
  // that of the page in the PDF.
  const steps = pages.map((paragraphs, index) => ({
    title: t('aiService.pageTitle', index + 1),
    description: paragraphs.map(paragraph).join(''),
  }));
  return { steps };
}

/**
 * Only the number of pictures matters here, not their content. An empty list gives no steps, which
 * lets `fromWebpage` detect a page with nothing on it.
 */
function pictureSteps(pictures: readonly unknown[], locale: unknown): Step[] {
  const t = textsFor(locale);
  return pictures.map((_, frameIndex) => ({
    title: t('aiService.pictureTitle', frameIndex + 1),
    description: '',
    frameIndex,
  }));
}

/**
 * Escaping has to come first, or the inserted line breaks would be escaped too and show up as
 * text.
 */
function paragraph(text: string): string {
  return `<p>${escapeMarkup(text).replaceAll('\n', '<br>')}</p>`;
}

/**
 * Checks only that the field is a list. Its entries remain unknown, and an empty list is accepted.
 */
function requireList(payload: Payload, name: string): readonly unknown[] {
  const list = payload[name];
  if (!Array.isArray(list)) throw new ServiceError('INVALID_ARGUMENT', `"${name}" is not a list.`);
  return list;
}
