/** Guides that the AI service writes from text alone: a topic, or an answer of the assistant. */
import type { Guide } from '#model/guide/guide';
import { hasSameTags } from '#model/guide/library/tags';
import type { GuideContent } from '#model/guide/new-guide';
import type { StepTexts } from '#model/guide/steps/default-texts';
import { timeId } from '#model/guide/time-id';
import { pictureOf } from '#page/drawing/data-url';
import { changeGuide } from '#page/guides/open-guide';
import { waitForUser } from '#page/hub/jobs/owner';
import type { Job } from '#page/hub/jobs/run-job';
import { currentHub } from '#page/hub/store';
import {
  generateGuideDescription,
  generateGuideTitle,
  generateImageFromPrompt,
  generateStepsFromPrompt,
  generateTagsForGuide,
} from '#page/outside/ai';
import { createUserStore } from '#page/session/user-store';
import { currentTranslation } from '#page/ui/text/translation';
import { createGuide, type Way } from '../course/create-guide';
import { stepsAndFrames } from './drafts';

const EXCERPT_LENGTH = 50;
const WORKING_TITLE_LENGTH = 100;

const useRuns = createUserStore<{ runs: readonly Way[] }>({ runs: [] });

export function useIsGeneratingGuideFromPrompt(): boolean {
  return useRuns(({ runs }) => runs.length > 0);
}

/** Writes a guide with a picture for its first step, under the progress card. */
export async function handleCreateGuideFromPrompt(prompt: string): Promise<void> {
  const { t } = currentTranslation();
  const language = currentHub().selectedLanguage;
  await writeGuide({
    title: runningTitle(prompt),
    async run(job) {
      job.report({ status: t('askAI.generatingSteps') });
      const steps = await generateStepsFromPrompt(prompt, language, job.signal);
      const picture = steps[0] && (await illustrate(steps[0], job));
      return contentOf(beginning(prompt, WORKING_TITLE_LENGTH), language, steps, picture);
    },
    afterStoring: addHeader,
  });
}

/**
 * Writes a guide without taking the view, and opens it. Never rejects: a failure shows at the top of the window.
 * @param onCreated runs just before the guide opens
 */
export function handleCreateGuideFromAIResponse(
  content: string,
  onCreated?: () => void,
): Promise<void> {
  const language = currentHub().selectedLanguage;
  return writeGuide({
    title: runningTitle(content),
    withoutCard: true,
    async run({ signal }) {
      const steps = await generateStepsFromPrompt(content, language, signal);
      return contentOf(`${beginning(content, EXCERPT_LENGTH)}...`, language, steps);
    },
    async afterStoring(guide, job) {
      await addHeader(guide, job);
      onCreated?.();
    },
  });
}

async function writeGuide(way: Way): Promise<void> {
  const { t } = currentTranslation();
  useRuns.setState(({ runs }) => ({ runs: [...runs, way] }));
  await createGuide({
    ...way,
    logsUsage: false,
    completed: {
      title: t('notifications.guideCreated'),
      message: t('notifications.aiGuideCreatedMessage'),
    },
    failureTitle: t('notifications.aiGuideError'),
    errorViewTitle: 'Error',
    retry: () => writeGuide(way),
  });
  useRuns.setState(({ runs }) => ({ runs: runs.filter((run) => run !== way) }));
}

function runningTitle(prompt: string): string {
  const start = beginning(prompt, EXCERPT_LENGTH);
  const excerpt = start === prompt ? prompt : `${start}...`;
  // A replacement string would expand "$&" in the prompt.
  return currentTranslation()
    .t('notifications.generatingAiGuide')
    .replace('{{prompt}}', () => excerpt);
}

/** Never cuts a surrogate pair in half. */
function beginning(text: string, length: number): string {
  return Array.from(text).slice(0, length).join('');
}

function contentOf(
  title: string,
  language: string,
  steps: readonly StepTexts[],
  firstPicture?: Blob,
): GuideContent {
  const drafts = steps.map((step, frameIndex) => ({ ...step, frameIndex }));
  return {
    id: timeId('guide_ai_'),
    name: title,
    title,
    language,
    ...stepsAndFrames('step_ai_', drafts, firstPicture && [firstPicture]),
  };
}

/** Returns undefined if the service fails: the guide does without a picture. */
async function illustrate({ title, description }: StepTexts, job: Job): Promise<Blob | undefined> {
  const { t } = currentTranslation();
  job.report({ status: t('app.loader.generatingFirstImage') });
  await waitForUser(job.userId, job.signal);
  const style = t('aiImageGenerator.styles.photorealistic');
  try {
    const picture = pictureOf(
      await generateImageFromPrompt(description || title, style, job.signal),
    );
    return picture.size > 0 ? picture : undefined;
  } catch (error) {
    job.signal.throwIfAborted();
    console.error('The first step gets no image:', error);
    return undefined;
  }
}

/** Sets title, description and tags, all or none, but leaves what the user has changed meanwhile. */
async function addHeader(guide: Guide, job: Job): Promise<void> {
  await waitForUser(job.userId, job.signal);
  const header = await Promise.all([
    generateGuideTitle(guide, job.signal),
    generateGuideDescription(guide, job.signal),
    generateTagsForGuide(guide, job.signal),
  ]).catch((error: unknown) => {
    job.signal.throwIfAborted();
    console.error('The guide keeps its working title:', error);
  });
  job.commit();
  if (!header) return;
  const [title, description, tags] = header;
  await changeGuide(guide.id, (latest) => ({
    ...latest,
    ...(title && latest.title === guide.title && { title, name: title }),
    ...(description && latest.description === guide.description && { description }),
    ...(tags.length > 0 && hasSameTags(latest, guide) && { tags }),
  }));
}
