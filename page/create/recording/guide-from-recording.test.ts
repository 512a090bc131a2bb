/*
 * Runs guide generation end to end against the hub, with the AI service, the video frame reader,
 * the connection check and the download mocked. A test shapes a recording, sets what the mocks
 * answer, awaits the run and then reads the result from the hub state: the open guide, the
 * notifications, the job or the error. What was sent to the AI service is read back from the
 * mock's recorded calls. The groups follow the branches of a run: pictures in chunks, sound, and
 * recordings without clicks.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';

// Hoisted above the imports, so that modules which read the navigator while they load already find
// this language.
vi.hoisted(() => vi.stubGlobal('navigator', { language: 'en' }));
vi.mock('#page/drawing/pictures');
vi.mock('#page/guides/store', () => import('#page/guides/testing/memory-store'));
vi.mock('#page/outside/ai');
vi.mock('#page/outside/cloud/logs/logs');
vi.mock('#page/outside/connectivity');
vi.mock('#page/outside/download');
vi.mock('#page/ui/text/sanitize', () => ({}));
vi.mock('../sources/video-frames');

import type { ClickFrame } from '#model/capture/records';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { compressImage } from '#page/drawing/pictures';
import { listGuide } from '#page/guides/saving';
import { setLibraryActiveFilter } from '#page/hub/new-guide-defaults';
import { currentHub } from '#page/hub/store';
import { generateGuideChunk, transcribeAudio, usesEmbeddedAiService } from '#page/outside/ai';
import { addUsageEntry } from '#page/outside/cloud/logs/logs';
import { isOnline } from '#page/outside/connectivity';
import { downloadBlob } from '#page/outside/download';
import { extractFrames } from '../sources/video-frames';
import {
  answerWith,
  holdNextChunk,
  holdsOnlyCopy,
  resetGeneration,
} from '../testing/generation-setup';
import { numberedFrames, sampleRecording } from '../testing/sample-recording';
import { runGuideGeneration } from './guide-from-recording';

beforeEach(resetGeneration);

const withClicks = (count: number) => sampleRecording({ clickFrames: numberedFrames(count) });
/**
 * Both flags are needed: a transcript is asked for only if the user wanted sound, the recording
 * has some, and there is a file.
 */
const withSound = (count = 2) =>
  sampleRecording({ clickFrames: numberedFrames(count), hasAudio: true }, { withAudio: true });
/**
 * One entry for each request. Its first argument is the list of pictures, followed by the language
 * and the transcript.
 */
const requests = () => vi.mocked(generateGuideChunk).mock.calls;
const openSteps = () => currentHub().currentGuide?.steps ?? [];

test('a recording becomes a guide in the folder on show, which is logged and opened', async () => {
  listGuide(sampleGuide({ userId: 'anna', tags: ['CRM'] }));
  // The new guide goes into the folder that the library shows, hence the folderId expected below.
  setLibraryActiveFilter({ type: 'folder', id: 'sales' });
  const recording = withClicks(2);
  await runGuideGeneration(recording);

  const { view, currentGuide: guide, notifications } = currentHub();
  expect(view).toBe('viewer');
  // Only the named fields are compared. The recording time is checked against the guide's own
  // creation time, as the clock is not fixed here.
  expect(guide).toMatchObject({
    name: 'take.webm',
    title: 'AI guide',
    description: '<p>About</p>',
    tags: ['CRM'],
    folderId: 'sales',
    language: 'en-GB',
    videoNames: ['AI guide'],
    videoAuthors: ['anna'],
    videoRecordedAt: [guide?.createdAt],
    steps: [
      { title: 'Text 0', frameIndex: 0, clickPoint: { x: 0, y: 0.5 } },
      { title: 'Text 1', frameIndex: 1, clickPoint: { x: 1 / 200, y: 0.5 } },
    ],
  });
  // The guide must hold the very same file object, not an equal one.
  expect(guide?.videoFiles?.[0]).toBe(recording.result.file);
  // An array must match in length too, so this also proves that nothing else was notified. Once
  // the guide exists, the notification no longer guards the only copy.
  expect(notifications).toMatchObject([{ title: 'Guide ready: AI guide', holdsOnlyCopy: false }]);
  const events = vi.mocked(addUsageEntry).mock.calls.map(([entry]) => entry.action);
  expect(events).toEqual(['guide_created', 'guide_viewed']);
});

test('without AI nothing is probed or asked, and the typed texts are the titles', async () => {
  const [first, ...others] = numberedFrames(5);
  if (!first) throw new Error('No frames');
  // The explicit undefined matters: when spread over a frame, it removes the click point that the
  // frame came with.
  const enter = { clickPoint: undefined, isEnterPress: true } as const;
  // These belong to the second to fifth frames, since the first is set apart and stays a plain
  // click.
  const changes: readonly Partial<ClickFrame>[] = [
    { description: 'Typed' },
    enter,
    { ...enter, description: 'Search' },
    { isRightClick: true },
  ];
  const clickFrames = [first, ...others.map((frame, index) => ({ ...frame, ...changes[index] }))];
  await runGuideGeneration(
    sampleRecording({ clickFrames, file: undefined }, { noAiDescriptions: true }),
  );
  // The probe is skipped because the recording itself rules AI out, not because an earlier probe
  // failed.
  expect(isOnline).not.toHaveBeenCalled();
  expect(requests()).toEqual([]);
  // A typed text wins over the wording for the kind of action: the two Enter presses differ only
  // in their text and become "Press Enter" and "Search".
  expect(openSteps().map(({ title }) => title)).toEqual([
    'Click here',
    'Typed',
    'Press Enter',
    'Search',
    'Right-click here',
  ]);
  expect(currentHub().currentGuide?.title).toBe('New Document');
  // Looks at the keys, since a videoFiles key that holds undefined would pass a check of its
  // value.
  expect(Object.keys(currentHub().currentGuide ?? {})).not.toContain('videoFiles');
});

describe('chunks', () => {
  // The rows sit on both sides of each limit: quality drops from 0.7 to 0.6 after 50 pictures and
  // to 0.5 after 75. The last chunk takes the rest, as in 76 = 5 × 15 + 1.
  test.each([
    [15, [15], 0.7],
    [50, [15, 15, 15, 5], 0.7],
    [51, [15, 15, 15, 6], 0.6],
    [75, [15, 15, 15, 15, 15], 0.6],
    [76, [15, 15, 15, 15, 15, 1], 0.5],
  ])('%i pictures are sent as %j at quality %d', async (count, sizes, quality) => {
    await runGuideGeneration(withClicks(count));
    expect(requests().map(([frames]) => frames.length)).toEqual(sizes);
    // The quality follows from the number of pictures in the whole recording, so even the chunk
    // with a single picture, in the row of 76, is compressed at 0.5.
    expect(vi.mocked(compressImage).mock.lastCall?.[1]).toMatchObject({ maxWidth: 1024, quality });
  });

  test('each carries the transcript, only one is the first, and the card counts them', async () => {
    vi.mocked(transcribeAudio).mockResolvedValue('Spoken');
    // Queued before the hold, because answers for one call are used up in order: the first chunk
    // gets this one and the second is held.
    vi.mocked(generateGuideChunk).mockResolvedValueOnce(answerWith());
    const asked = holdNextChunk();
    // Not awaited yet, as the run cannot end before the held chunk is answered below.
    const running = runGuideGeneration(withSound(16));
    const second = await asked;
    // With the second chunk still open, exactly the 15 pictures of the first count as done.
    expect(currentHub().jobs[0]?.progress).toEqual({ current: 15, total: 16 });
    second.resolve(answerWith());
    await running;
    // The last of the four values tells whether the chunk is the first one.
    expect(requests().map((request) => request.slice(1, 5))).toEqual([
      ['en-GB', 'Spoken', false, true],
      ['en-GB', 'Spoken', false, false],
    ]);
  });

  // The first chunk has 15 pictures. With 14 texts, picture 14 falls back to "Click here"; with
  // 16, the surplus step has no picture. In both cases "Text 15" must stay with picture 15.
  test.each([
    ['too few steps', 14, ['Click here', 14]],
    ['too many steps', 16, ['Written', undefined]],
  ])('an answer with %s leaves the next chunk under its pictures', async (_, count, odd) => {
    const titles = Array<string>(count).fill('Written');
    vi.mocked(generateGuideChunk).mockResolvedValueOnce(answerWith(...titles));
    await runGuideGeneration(withClicks(16));
    const pairs = openSteps().map(({ title, frameIndex }) => [title, frameIndex]);
    expect(pairs.slice(-2)).toEqual([odd, ['Text 15', 15]]);
  });

  test('the run fails when no answer is readable, but not when one is', async () => {
    const unreadable = { steps: [], isUnreadable: true };
    // Spoils the first chunk only; the second gets the usual answer.
    vi.mocked(generateGuideChunk).mockResolvedValueOnce(unreadable);
    await runGuideGeneration(withClicks(16));
    // The 15 pictures of the unreadable chunk still have a step each, beside the one that was
    // described.
    expect(openSteps()).toHaveLength(16);

    // Without "Once" this holds for both chunks, so no readable answer is left.
    vi.mocked(generateGuideChunk).mockResolvedValue(unreadable);
    await runGuideGeneration(withClicks(16));
    expect(currentHub().error?.details).toBe('The AI did not return any steps.');
    // The one guide is that of the first run; the failed run adds none.
    expect(currentHub().guides).toHaveLength(1);
  });
});

describe('sound', () => {
  test('a recording without sound is not transcribed', async () => {
    await runGuideGeneration(sampleRecording({ hasAudio: false }, { withAudio: true }));
    expect(transcribeAudio).not.toHaveBeenCalled();
    // A transcript skipped for a reason would add a notification of its own.
    expect(currentHub().notifications).toHaveLength(1);
  });

  // The first two reasons match on the number or on the words in any case, and the guide is made
  // without a transcript. Any other failure ends the run.
  test.each([
    ['Proxy Error (413): no', 'viewer', 'Audio too large'],
    ['PAYLOAD Too Large', 'viewer', 'Audio too large'],
    ['Proxy Error (500): no', 'error', 'Error generating guide'],
  ])('a transcript that fails with "%s" leads to the view %s', async (reason, view, title) => {
    vi.mocked(transcribeAudio).mockRejectedValue(new Error(reason));
    await runGuideGeneration(withSound());
    expect(currentHub().view).toBe(view);
    expect(currentHub().notifications[0]).toMatchObject({ status: 'error', title });
  });

  test('the embedded service gets the kept pictures, and no sound', async () => {
    vi.mocked(usesEmbeddedAiService).mockReturnValue(true);
    await runGuideGeneration(withSound());
    expect(transcribeAudio).not.toHaveBeenCalled();
    // Compared by identity: the picture that is sent is the one that the guide stores, not a
    // second compression.
    expect(requests()[0]?.[0][0]?.compressedImage).toBe(
      currentHub().currentGuide?.renderedFrames[0],
    );
    expect(currentHub().notifications[0]?.title).toBe('No transcript');
  });
});

describe('a recording without clicks', () => {
  test('takes the way of a video file, and is kept if that fails', async () => {
    vi.mocked(extractFrames).mockRejectedValue(new Error('unreadable'));
    await runGuideGeneration(withClicks(0));
    expect(currentHub().notifications).toMatchObject([{ message: 'unreadable' }]);
    // No guide was made, so the notification of the failure has to keep the recording.
    expect(holdsOnlyCopy()).toBe(true);
  });

  test('has its video read anew for a retry and a download, since a full disk can close the first', async () => {
    vi.mocked(extractFrames).mockRejectedValue(new Error('unreadable'));
    const file = new File(['video'], 'latest.webm', { type: 'video/webm' });
    // Its file differs from that of the recording which starts the run, so the checks below can
    // tell which of the two was read.
    const latest = sampleRecording({ clickFrames: [], file });
    const reopen = async () => latest;
    await runGuideGeneration(withClicks(0), { reopen });
    // The action of the failure notification is the retry.
    await currentHub().notifications[0]?.action?.run();
    expect(vi.mocked(extractFrames).mock.lastCall?.[0]).toBe(file);
    currentHub().error?.recovery?.onDownloadVideo?.();
    // The download starts only after the recording has been reopened, so the call is polled for.
    await vi.waitFor(() => expect(downloadBlob).toHaveBeenCalledWith(file, 'latest.webm'));
  });

  test('is an error if it has no video either', async () => {
    await runGuideGeneration(sampleRecording({ clickFrames: [], file: undefined }));
    expect(currentHub().topErrors[0]?.message).toContain('neither pictures nor a video');
  });
});
