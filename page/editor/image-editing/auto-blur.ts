/** Copies a blur to the other frames of a guide that show the same content. */
import { messageOf } from '#model/errors';
import { shownFrames } from '#model/guide/frames/pictures';
import type { Frame, Guide } from '#model/guide/guide';
import { newAnnotationId } from '#page/annotate/state/state';
import {
  applyUpdate,
  readLatestGuide,
  renderUpdate,
  stillApplies,
  type FrameUpdate,
} from '#page/guides/frame-updates';
import { changeGuide, changeOpenGuide } from '#page/guides/open-guide';
import { guideQueue } from '#page/guides/queue';
import { isOpen } from '#page/guides/saving';
import { runJob, type Job } from '#page/hub/jobs/run-job';
import { setTopNotification } from '#page/hub/messages';
import type { TopMessage } from '#page/hub/state';
import { currentTranslation } from '#page/ui/text/translation';
import { BlurSearch, type BlurSource } from './blur-search';

/** Numbers of frames. */
interface Tally {
  readonly blurred: number;
  /** These may still show the content. */
  readonly unchecked: number;
}

/** Each round takes up the frames that were edited during the last. Any left at the end count as unchecked. */
const MAX_ROUNDS = 5;

/** Each auto-blur of a guide has to see the blurs of the one before it. */
const runs = guideQueue();

export async function handleAutoBlur(guideId: string, source: BlurSource): Promise<void> {
  const { t } = currentTranslation();
  const outcome = await runJob({
    title: t('notifications.autoBlur.processingTitle'),
    message: t('notifications.autoBlur.processingMessage'),
    display: { kind: 'message' },
    hidesInGuide: guideId,
    sparedFrame: source.frameIndex,
    run: (job) => runs.one(guideId, () => propagateBlur(guideId, source, job)),
    completed: (tally) =>
      tally && {
        title: t('notifications.autoBlur.completedTitle'),
        message: summaryOf(tally).message,
      },
    failed: (cause) => ({
      title: t('notifications.autoBlur.errorTitle'),
      message: messageOf(cause) || t('app.error.unknown'),
    }),
  });
  if (!outcome.isOwnerPresent) return;
  if (outcome.status === 'failed')
    setTopNotification({ type: 'error', message: t('notifications.autoBlur.topError') });
  if (outcome.status === 'completed' && outcome.result)
    setTopNotification(summaryOf(outcome.result));
}

/** Returns undefined if the guide was deleted. */
async function propagateBlur(
  guideId: string,
  source: BlurSource,
  job: Job,
): Promise<Tally | undefined> {
  const { t } = currentTranslation();
  let guide = await readLatestGuide(guideId);
  if (!guide) return undefined;
  if (!guide.frames[source.frameIndex]) throw new Error('Source frame not found for auto-blur.');
  const search = new BlurSearch(source);
  const blurred = new Set<number>();
  const isWanted = (index: number, { sourceImage }: Frame) =>
    index !== source.frameIndex && !blurred.has(index) && sourceImage.size > 0;
  const wantedFrames = ({ frames }: Guide) =>
    [...frames.entries()].filter(([index, frame]) => isWanted(index, frame));

  for (let round = 1; ; round++) {
    await search.run(guide, isWanted, (position, total) =>
      job.report({ status: t('app.loader.processingAutoBlur', position, total) }),
    );
    guide = await readLatestGuide(guideId);
    if (!guide) return undefined;
    const renderings = wantedFrames(guide).flatMap(([index, frame]) => {
      const copies = search.copiesFor(index, frame);
      if (!copies.length) return [];
      const added = copies.map((copy) => ({ ...copy, id: newAnnotationId() }));
      const annotations = [...frame.annotations, ...added];
      return [renderUpdate(index, frame, { ...frame, annotations })];
    });
    if (renderings.length)
      job.notify({ message: t('notifications.autoBlur.rendering', 1, renderings.length) });
    for (const { index } of await store(guideId, await Promise.all(renderings))) blurred.add(index);

    guide = await readLatestGuide(guideId);
    if (!guide) return undefined;
    const left = wantedFrames(guide)
      .map(([index, frame]) => ({ index, status: search.statusOf(index, frame) }))
      .filter(({ status }) => status !== 'absent');
    if (round === MAX_ROUNDS || left.every(({ status }) => status === 'failed')) {
      // Those of deleted steps are blurred too, in case an undo brings them back, but the user does not see them.
      const shown = shownFrames(guide);
      const shownBlurred = [...blurred].filter((index) => shown.has(index));
      return {
        blurred: shownBlurred.length,
        unchecked:
          left.filter(({ index }) => shown.has(index)).length +
          shownBlurred.filter((index) => search.hasFailed(index)).length,
      };
    }
  }
}

/** Returns the updates that still applied. An open guide takes them to its next save. */
async function store(id: string, updates: readonly FrameUpdate[]): Promise<FrameUpdate[]> {
  let applied: FrameUpdate[] = [];
  const change = (guide: Guide) => {
    applied = updates.filter((update) => stillApplies(guide, update));
    return applied.reduce(applyUpdate, guide);
  };
  if (isOpen({ id })) changeOpenGuide(change);
  else {
    // Even without updates: a record of an older version has new pictures at each reading until it is written.
    await changeGuide(id, (guide) => {
      const changed = change(guide);
      return applied.length ? { ...changed, modifiedAt: new Date().toISOString() } : guide;
    });
  }
  return applied;
}

function summaryOf({ blurred, unchecked }: Tally): Omit<TopMessage, 'key'> {
  const { t } = currentTranslation();
  const message = blurred
    ? t('notifications.autoBlur.completedMessage', blurred)
    : t('notifications.autoBlur.noMatchesMessage');
  if (!unchecked) return { type: blurred ? 'success' : 'info', message };
  const warning = t('notifications.autoBlur.uncheckedMessage', unchecked);
  return { type: 'error', message: `${message} ${warning}`, persistent: true };
}
