/** A video file, or a recording without clicks, becomes a guide of pictures taken at even times. */
import type { GuideContent } from '#model/guide/new-guide';
import type { Job } from '#page/hub/jobs/run-job';
import { currentHub } from '#page/hub/store';
import { type AiChunkDraft, generateVideoChunk } from '#page/outside/ai';
import { desktop } from '#page/outside/desktop';
import { isRefusedFile } from '#page/outside/media-failure';
import { loadVideo, withMediaFolder } from '#page/outside/media-folder';
import { currentSession } from '#page/session/session';
import { currentTranslation } from '#page/ui/text/translation';
import { generateFrom, type OnSettled } from '../course/attempts';
import { askInChunks } from '../course/chunks';
import { createGuide } from '../course/create-guide';
import { aiCopy, keptPicture } from '../course/pictures';
import { stepsAndFrames } from './drafts';
import { extractFrames, UnsupportedVideo } from './video-frames';

interface VideoImport {
  readonly file: File;
  readonly userId: string;
  readonly language: string;
  /** It is a recording that exists nowhere else. */
  readonly isOnlyCopy?: boolean;
  readonly reopenVideo?: () => Promise<File | undefined>;
  readonly onSettled?: OnSettled;
  /** Nothing is sent to the AI service: each picture becomes a step with the default text. */
  readonly withoutAi?: boolean;
}

type Texts = Omit<AiChunkDraft, 'isUnreadable'>;

const FRAME_COUNT = 20;
const CHUNK_SIZE = 5;
const PLAYABLE_TYPE = /^video\/(mp4|webm|quicktime)(;|$)/;

export async function handleVideoFileSelected(file: File): Promise<void> {
  const userId = currentSession().user?.uid;
  if (!userId) return;
  await runVideoImportGeneration({ file, userId, language: currentHub().selectedLanguage });
}

/** Never rejects: every outcome shows in the window or under the bell. */
export function runVideoImportGeneration(video: VideoImport): Promise<void> {
  const { file, userId, isOnlyCopy = false, reopenVideo } = video;
  const title = currentTranslation().t('notifications.generatingTitle', file.name);
  return generateFrom({
    userId,
    title,
    video: file,
    reopenVideo,
    isOnlyCopy,
    needsProbe: !video.withoutAi,
    onSettled: video.onSettled,
    run: ({ withoutAi, startsByItself, retry, recovery }) =>
      createGuide({
        title,
        run: async (job) => {
          const latest = { ...video, file: (await reopenVideo?.()) ?? file };
          return contentOf(withoutAi ? { ...latest, withoutAi } : latest, job);
        },
        inActiveFolder: true,
        startsByItself,
        holdsOnlyCopy: isOnlyCopy,
        retry,
        recovery,
      }),
  });
}

async function contentOf(
  { file, language, withoutAi }: VideoImport,
  job: Job,
): Promise<GuideContent> {
  const { t } = currentTranslation();
  const { video, frames, width, height } = await takePictures(file, job);

  job.report({ status: t('app.loader.compressingImages') });
  const pictures = await Promise.all(
    frames.map(async (original) => {
      const { picture: kept } = await keptPicture(original, job.signal);
      return { original, kept };
    }),
  );
  const texts = withoutAi ? defaultTexts() : await askForTexts(pictures, language, job);
  const kept = pictures.map((picture) => picture.kept);
  return {
    name: file.name,
    title: texts.guideTitle || file.name.replace(/\.[^./]+$/, ''),
    description: texts.guideDescription ?? '',
    tags: texts.tags,
    language,
    video,
    videoDimensions: { width, height },
    ...stepsAndFrames('step_video_', texts.steps, kept),
  };
}

/** Also returns the video that they are from, which may be a converted one. */
async function takePictures(file: File, job: Job) {
  const extract = async (video: File) => {
    job.report({ status: currentTranslation().t('app.loader.extractingFrames') });
    return { video, ...(await extractFrames(video, FRAME_COUNT, job.signal)) };
  };
  if (!PLAYABLE_TYPE.test(file.type)) return extract(await convertToWebm(file, job));
  return extract(file).catch(async (cause: unknown) => {
    // Phones record HEVC, which Chromium plays on few machines.
    if (!(cause instanceof UnsupportedVideo)) throw cause;
    const converted = await convertToWebm(file, job, true).catch((failure: unknown) => {
      throw isRefusedFile(failure) ? cause : failure;
    });
    return extract(converted);
  });
}

function convertToWebm(file: File, { report, signal }: Job, isFromCamera = false): Promise<File> {
  report({ status: 'Preparando y convirtiendo vídeo...' });
  return withMediaFolder(signal, async (folder) => {
    const videoFile = await folder.send(file, file.name);
    const webm = await desktop.videoConvertToWebm({ videoFile, isFromCamera });
    return loadVideo(webm, webm.name);
  });
}

function defaultTexts(): Texts {
  const title = currentTranslation().t('recorder.defaultStepDescription');
  const steps = Array.from({ length: FRAME_COUNT }, (_, frameIndex) => ({
    title,
    description: '',
    frameIndex,
  }));
  return { steps };
}

/** The steps' indexes count from the video's first picture. A step that names none of the pictures is dropped. */
async function askForTexts(
  pictures: readonly { readonly original: Blob; readonly kept: Blob }[],
  language: string,
  job: Job,
): Promise<Texts> {
  const copies = await Promise.all(pictures.map((picture) => aiCopy(picture, job.signal)));
  const chunks = await askInChunks(copies, job, {
    size: CHUNK_SIZE,
    ask: (chunk, isFirst) => generateVideoChunk(chunk, language, '', isFirst, job.signal),
  });
  const steps = chunks
    .flatMap(({ start, answer }) =>
      answer.steps.map((step) => ({ ...step, frameIndex: start + (step.frameIndex ?? 0) })),
    )
    .filter(({ frameIndex }) => frameIndex >= 0 && frameIndex < pictures.length);
  return { ...chunks[0]?.answer, steps };
}
