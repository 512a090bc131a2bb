/*
 * Makes a guide from a YouTube address as a job of `createGuide`. The job has two stages, fetching
 * a draft and turning it into a guide, and `failureTitle` is the state they share: it names the
 * stage that would be to blame if the job failed now.
 */
import { pictureOf } from '#page/drawing/data-url';
import { addNotification } from '#page/hub/jobs/notifications';
import { currentHub } from '#page/hub/store';
import { generateGuideFromYoutube } from '#page/outside/ai';
import { currentTranslation } from '#page/ui/text/translation';
import { createGuide } from '../course/create-guide';
import { headerOf, stepsAndFrames } from './drafts';

/** The desktop process downloads and samples the video, and has the steps written. The video is not kept. */
export async function handleStartYoutubeImport(youtubeUrl: string): Promise<void> {
  const { t } = currentTranslation();
  const { selectedLanguage } = currentHub();
  const extracting = t('app.loader.extractingFrames');
  const importFailed = t('fileUpload.youtubeImportFailed');
  let failureTitle = importFailed;
  await createGuide({
    title: extracting,
    message: t('app.loader.pleaseWait'),
    inActiveFolder: true,
    logsUsage: false,
    completed: { title: t('notifications.youtubeImportSuccess') },
    errorViewTitle: importFailed,
    // A getter, so that the title is read when it is needed; a plain property would keep the first
    // text.
    get failureTitle() {
      return failureTitle;
    },
    async run({ report, notify, signal, userId }) {
      // Another run after a late failure begins with the first stage's title again.
      failureTitle = importFailed;
      report({ status: extracting });
      const draft = await generateGuideFromYoutube(youtubeUrl, selectedLanguage, signal);
      const header = headerOf(draft, 'YouTube Video Guide');

      const title = `${extracting} - ${t('stepGuide.stepTypes.success')}`;
      addNotification({ status: 'completed', title, read: true }, userId);
      // The draft has arrived, so a failure from here on is one of processing.
      failureTitle = t('app.error.processingGuide');
      report({ status: t('app.loader.processingSimple') });
      notify({ title: t('notifications.processing'), message: undefined });
      return {
        ...header,
        name: header.title,
        language: draft.language || selectedLanguage,
        ...stepsAndFrames('step_youtube_', draft.steps, draft.frames.map(pictureOf)),
      };
    },
  });
}
