import { expect, test } from 'vitest';
import { addNotification } from '#page/hub/jobs/notifications';
import { runJob } from '#page/hub/jobs/run-job';
import { currentHub } from '#page/hub/store';
import { readRecordings, writeRecording } from '#page/outside/recording-database';
import { pretendSignIn } from '#page/session/testing/sign-in';
import { handleDeleteAllData } from './library';

const result = {
  file: new File(['video'], 'take.webm'),
  transcript: '',
  clickFrames: [],
  clickCount: 0,
  videoDimensions: { width: 1920, height: 1080 },
  withCamera: false,
  hasAudio: false,
};
const options = { language: 'en', noAiDescriptions: true, withAudio: false, autoFocus: false };

test("deleting all data includes the user's recordings that wait for their guide", async () => {
  pretendSignIn('anna');
  for (const userId of ['anna', 'ben']) {
    await writeRecording({ id: `of ${userId}`, recording: { ...options, userId, result } });
    addNotification({ title: `Recording of ${userId}`, holdsOnlyCopy: true }, userId);
  }
  const job = runJob({
    title: 'Generating',
    display: { kind: 'generation' },
    holdsOnlyCopy: true,
    run: ({ signal }) =>
      new Promise((_, reject) => signal.addEventListener('abort', () => reject(signal.reason))),
    completed: () => undefined,
    failed: () => ({ title: 'Failed' }),
  });

  await handleDeleteAllData();
  expect(await job).toMatchObject({ status: 'cancelled' });
  expect((await readRecordings()).map(({ id }) => id)).toEqual(['of ben']);
  expect(currentHub().notifications.map(({ title }) => title)).toEqual(['Recording of ben']);
  expect(currentHub().topErrors).toEqual([]);
});
