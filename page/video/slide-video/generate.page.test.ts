/*
 * Runs `generateVideo` with real drawing against a fake `desktopApi` that records what it is sent.
 * Frames arrive through `videoAddFrames`; the final request, with slides, music and speech tracks,
 * arrives through `videoAddIntroAndConvertToMp4`. The helper `generate` opens a guide for the user
 * `anna` and supplies defaults that a test can override, while `frameCount` and `request` read the
 * recordings afterwards. The expected frame counts follow from 30 frames a second and a closing
 * fade of 24 frames.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DEFAULT_LAYOUT_SETTINGS } from '#model/account/layout';
import type { Guide } from '#model/guide/guide';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { applyPatch, type FrameBatch, VIDEO_SIZE, yuvLength } from '#model/video-frames';
import { dataUrlOf } from '#page/drawing/data-url';
import { paint } from '#page/drawing/testing/pixels';
import type { ExportInput } from '#page/export/contract';
import { getExportTranslations } from '#page/export/labels';
import { changeOpenGuide } from '#page/guides/open-guide';
import { pretendOpen } from '#page/guides/testing/open-guide';
import { changeHub } from '#page/hub/store';
import { getCurrentUserToken } from '#page/outside/cloud/accounts/accounts';
import { pretendSignIn } from '#page/session/testing/sign-in';
import { setLanguage } from '#page/ui/text/translation';
import { scriptedAnswer } from '#standin/ai/answers';
import { initialVideoMusic } from '../music-tracks';
import { generateVideo } from './generate';
import type { SlideVideoOptions } from './options';

vi.mock('#page/outside/cloud/accounts/accounts', { spy: true });

const api = {
  videoBeginClip: vi.fn(),
  videoAddFrames: vi.fn<(id: string, batch: FrameBatch) => Promise<void>>(),
  videoEndClip: vi.fn(),
  videoAddIntroAndConvertToMp4: vi.fn(),
  cancelRequest: vi.fn(),
  synthesizeSpeech: vi.fn(),
  summarizeText: vi.fn(),
};
const report = vi.fn();
const notify = vi.fn();
/**
 * Has no `voiceName`, so `narrate` must look up the default voice for the language and gender.
 */
const voice = { voiceGender: 'male', speakingRate: 1 } as const;
const step = (title: string, description = '') => ({ id: title, title, description });

beforeEach(() => {
  // Has to precede the set-up below, which it would otherwise undo.
  vi.resetAllMocks();
  vi.stubGlobal('desktopApi', api);
  setLanguage('en');
  pretendSignIn('anna');
  changeHub({ isFullyAuthenticated: true, view: 'viewer' });
  vi.mocked(getCurrentUserToken).mockResolvedValue('token');
  // Never settles, like a clip that stays open while frames arrive. One test replaces it to make
  // the opening call fail midway.
  api.videoBeginClip.mockReturnValue(new Promise(() => undefined));
  api.synthesizeSpeech.mockImplementation(async (_token, payload) => {
    // The text has to match exactly, so a step that should fail needs this title and no
    // description.
    if (payload.text === 'Unspeakable') throw new Error('Quota exceeded');
    return scriptedAnswer('synthesizeSpeech', payload);
  });
});
afterEach(() => void vi.unstubAllGlobals());

function generate(
  guide: Partial<Guide>,
  options: Partial<SlideVideoOptions> = {},
  {
    logo = null,
    signal = new AbortController().signal,
  }: { logo?: string | null; signal?: AbortSignal } = {},
) {
  const input: ExportInput = {
    guide: sampleGuide({ title: 'Step one: login', description: '', ...guide }),
    allGuides: [],
    logo,
    primaryColor: '#1a73e8',
    layoutSettings: DEFAULT_LAYOUT_SETTINGS,
    language: 'en-GB',
    translations: getExportTranslations('en-GB'),
    options: {},
  };
  const defaults: SlideVideoOptions = {
    durationPerStep: 1,
    summarizeLongDescriptions: true,
    musicConfig: initialVideoMusic(),
    endingText: '',
    ttsSettings: null,
    gradientTemplate: 5,
    compression: 'medium',
    includeSubtitles: true,
    includeStepNumbers: true,
  };
  // Makes this the open guide, so that `changeOpenGuide` can alter it while the job runs.
  pretendOpen(input.guide);
  const job = { userId: 'anna', signal, report, notify };
  return generateVideo(input, { ...defaults, ...options }, job);
}

/**
 * `frames` holds a list of patches for each frame, so this measures video time, however many
 * regions were redrawn.
 */
const frameCount = () => api.videoAddFrames.mock.calls.flatMap(([, batch]) => batch.frames).length;
/**
 * Undefined if the job never got as far as the conversion.
 */
const request = () => api.videoAddIntroAndConvertToMp4.mock.lastCall?.[0];

test('no text is summarized under the login of the next user', async () => {
  api.summarizeText.mockImplementation(async () => {
    // Changes the user while the first answer is under way, so the second text comes up under
    // another login.
    pretendSignIn('ben');
    return { text: 'Short' };
  });
  const video = generate({ steps: [step('A', 'a'.repeat(101)), step('B', 'b'.repeat(101))] });
  await vi.waitUntil(() => api.summarizeText.mock.lastCall, 60_000);
  // Gives the job a turn to reach the second text. Without it, the count could be one simply
  // because the job had not come that far.
  await new Promise((resolve) => setTimeout(resolve));
  expect(api.summarizeText).toHaveBeenCalledOnce();

  pretendSignIn('anna');
  changeHub({ view: 'library' });
  await video;
  expect(api.summarizeText).toHaveBeenCalledTimes(2);
});

test('a plain video has slides of one length, and summarizes only texts over 100 characters', async () => {
  api.summarizeText.mockResolvedValue({ text: 'Short' });
  // One text is at the limit of 100 and one just over it. The second has markup, but only its
  // plain text is expected in the request.
  const steps = [step('A', 'a'.repeat(100)), step('B', `<p>${'b'.repeat(101)}</p>`)];
  const { fileName } = await generate({ steps }, { endingText: 'Bye' });

  expect(fileName).toBe('Step_one_login_slides.mp4');
  // Two slides of one second at 30 frames, plus 800 ms of closing fade, which is 24 frames: 84 in
  // all.
  expect(frameCount()).toBe(2 * 30 + 24);
  expect(api.summarizeText.mock.calls.map(([, { text }]) => text)).toEqual(['b'.repeat(101)]);
  // The total counts the ending text as a slide, but only the two step slides are reported: 0 of
  // 3, then 1 of 3.
  expect(report.mock.calls.flat()).toEqual(
    [0, 1].map((current) => ({ progress: { current, total: 3 } })),
  );
  expect(request()).toMatchObject({ includeMusic: true, defaultTrack: 'luxury_chill.mp3' });
  expect(request()).not.toHaveProperty('ttsAudioTracks');
});

test('narration times every slide; failed speech is a silent slot and a warning', async () => {
  const logo = await dataUrlOf(await paint(40, 20, '#ff0000'));
  const guide = {
    description: '<p>About it</p>',
    steps: [step('A'), step('Unspeakable'), step('')],
  };
  const video = await generate(guide, { ttsSettings: voice, endingText: 'Bye' }, { logo });

  const tracks: { audioBase64: string; durationMs: number }[] = request().ttsAudioTracks;
  const lengths = tracks.map((track) => track.durationMs);
  const spoken = tracks.map((track) => track.audioBase64 !== '');
  // In order: logo, title, description, `A`, the failed step, the blank step, the closing fade and
  // the ending text.
  expect(spoken).toEqual([false, true, true, true, false, false, false, true]);
  expect(request().introSlideDurations).toEqual([3000, lengths[1], lengths[2]]);
  // The first step's speech is shorter than the opening fade. The closing fade has a track of its own.
  expect(lengths.slice(3, 7)).toEqual([900, 5000, 5000, 800]);
  // The step slots last 900 + 5000 + 5000 = 10,900 ms, which is 327 frames at 30 a second. The
  // closing fade adds 24.
  expect(frameCount()).toBe(327 + 24);
  // The blank step is never requested, so the 5 are title, description, `A`, `Unspeakable` and
  // `Bye`.
  expect(video).toMatchObject({
    fileName: 'Step_one_login_narrated.mp4',
    warnings: ['Narration is missing from 1 of 5 slides: Quota exceeded'],
  });
});

test('a picture that is blackened during the narration is black in the video', async () => {
  const [white, black] = await Promise.all(['white', 'black'].map((fill) => paint(960, 540, fill)));
  api.synthesizeSpeech.mockImplementation(async (_token, payload) => {
    // The swap happens during speech requests: after the job was started with the white picture,
    // but before the slides are drawn.
    changeOpenGuide((guide) => ({ ...guide, renderedFrames: [black ?? new Blob()] }));
    return scriptedAnswer('synthesizeSpeech', payload);
  });
  // Starts out bright, so the test cannot pass without a patch that darkens the centre.
  const video = new Uint8Array(yuvLength(VIDEO_SIZE)).fill(255);
  // Equals `width * height / 2 + width / 2`, the middle of the row at half height, within the
  // brightness values that come first in the buffer.
  const centre = (VIDEO_SIZE.width * (VIDEO_SIZE.height + 1)) / 2;
  const shown: number[] = [];
  api.videoAddFrames.mockImplementation(async (_id, { frames, pixels }) => {
    // The pixels of a batch's patches lie end to end, so each patch starts where the one before it
    // stopped.
    let offset = 0;
    for (const patch of frames.flat()) {
      applyPatch(video, patch, pixels.subarray(offset));
      offset += yuvLength(patch);
      shown.push(video[centre] ?? 0);
    }
  });
  const steps = [{ ...step('A'), frameIndex: 0 }];
  await generate({ steps, renderedFrames: [white ?? new Blob()] }, { ttsSettings: voice });
  expect(Math.min(...shown)).toBeLessThan(50);
});

test('without logo, description and ending text only the title is spoken before the steps', async () => {
  await generate({ description: '<p></p>', steps: [] }, { ttsSettings: voice });
  // The closing fade, then the slot for a closing slide without ending text. The one intro slide
  // matches the one intro track, so no logo slot comes first.
  const silence = [800, 2000].map((durationMs) => ({ audioBase64: '', durationMs }));
  expect(request().ttsAudioTracks).toEqual([
    expect.objectContaining({ audioBase64: expect.stringMatching(/./) }),
    ...silence,
  ]);
  expect(request().introSlides).toHaveLength(1);
});

test('a video whose whole narration failed is named as one without, and says so before it is drawn', async () => {
  const warning = 'The video has no narration: Quota exceeded';
  // Checked at the first batch, when drawing has just begun. The warning must be the first report,
  // ahead of any progress.
  api.videoAddFrames.mockImplementationOnce(async () => {
    expect(notify.mock.lastCall).toEqual([{ message: warning }]);
    expect(report.mock.calls[0]).toEqual([{ warning }]);
  });
  // Title and step both fail: two failures for two requests select the message for a wholly
  // missing narration.
  const guide = { title: 'Unspeakable', steps: [step('Unspeakable')] };
  const { fileName } = await generate(guide, { ttsSettings: voice });
  expect(fileName).toBe('Unspeakable_slides.mp4');
});

test('narration needs a token', async () => {
  vi.mocked(getCurrentUserToken).mockResolvedValue(undefined);
  await expect(generate({}, { ttsSettings: voice })).rejects.toThrow(
    'Authentication required for TTS',
  );
});

test("FFmpeg's failure ends the drawing with its own message", async () => {
  const clip = Promise.withResolvers<void>();
  api.videoBeginClip.mockReturnValue(clip.promise);
  api.videoAddFrames.mockImplementation(async () => {
    clip.reject(new Error('disk full'));
    // Lets the rejection of the opening call arrive first. The later error merely follows from it
    // and must not reach the caller in its place.
    await new Promise((resolve) => setTimeout(resolve));
    throw new Error('There is no such clip.');
  });
  await expect(generate({ steps: [step('A')] })).rejects.toThrow('disk full');
  expect(api.videoAddFrames).toHaveBeenCalledOnce();
});

test('a cancel stops the frames and cancels the clip', async () => {
  // Passed whole as the third argument of `generate`, which takes only its `signal`.
  const job = new AbortController();
  api.videoAddFrames.mockImplementation(async () => job.abort());
  await expect(generate({ steps: [step('A')] }, {}, job)).rejects.toMatchObject({
    name: 'AbortError',
  });
  expect(api.cancelRequest).toHaveBeenCalledWith(api.videoBeginClip.mock.lastCall?.at(-1));
  expect(api.videoEndClip).not.toHaveBeenCalled();
});
