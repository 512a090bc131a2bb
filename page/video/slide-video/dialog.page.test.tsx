/*
 * Drives the export dialog in a browser and checks which options it hands to the video job, what
 * it keeps in `localStorage`, and how its samples play. `handleGenerateVideo` is a mock, so no
 * video is made: `submit` presses the button and returns the options of that call. Storage is
 * emptied and mocks are reset before each test, and tests that need stored choices seed them
 * before calling `open`.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { type CoverPage, DEFAULT_LAYOUT_SETTINGS } from '#model/account/layout';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { dataUrlOf } from '#page/drawing/data-url';
import { paint, readPixels } from '#page/drawing/testing/pixels';
import { getExportTranslations } from '#page/export/labels';
import { getCurrentUserToken } from '#page/outside/cloud/accounts/accounts';
import '#page/ui/theme.css';
import { setLanguage } from '#page/ui/text/translation';
import { scriptedAnswer } from '#standin/ai/answers';
import { handleGenerateVideo } from './generate';
import { VideoExportModal } from './VideoExportModal';

vi.mock('./generate', () => ({ handleGenerateVideo: vi.fn() }));
vi.mock('#page/outside/cloud/accounts/accounts', { spy: true });

const api = { synthesizeSpeech: vi.fn(), getAssetPath: vi.fn(), cancelRequest: vi.fn() };
const button = (name: string) => page.getByRole('button', { name, exact: true });
const submitButton = () => button('Generate Video Slides');

beforeEach(async () => {
  // Comes first, as it would also wipe the token set below. It clears `lastCall` too, so that
  // `submit` cannot pick up the options of an earlier test.
  vi.resetAllMocks();
  vi.stubGlobal('desktopApi', api);
  vi.mocked(getCurrentUserToken).mockResolvedValue('token');
  localStorage.clear();
  setLanguage('en');
  await page.viewport(1200, 900);
});
afterEach(() => void vi.unstubAllGlobals());

/**
 * The guide's language is `es-ES` while the interface is in English, so the first test can tell
 * that the voice follows the guide.
 */
function open(cover: Partial<CoverPage> = {}) {
  const coverPage = { ...DEFAULT_LAYOUT_SETTINGS.coverPage, ...cover };
  const input = {
    guide: sampleGuide(),
    allGuides: [],
    logo: null,
    primaryColor: '#1a73e8',
    layoutSettings: { ...DEFAULT_LAYOUT_SETTINGS, coverPage },
    language: 'es-ES',
    translations: getExportTranslations('es-ES'),
    options: {},
  };
  return render(<VideoExportModal input={input} onClose={vi.fn()} />);
}

async function submit() {
  await submitButton().click();
  const [, options] = await vi.waitUntil(
    () => vi.mocked(handleGenerateVideo).mock.lastCall,
    30_000,
  );
  return options;
}

async function chooseImage(picture: Blob) {
  const input = document.querySelector('input[accept="image/*"]') ?? document.body;
  await userEvent.upload(input, new File([picture], 'mine.png', { type: 'image/png' }));
  // Waits until the dialog shows the image as chosen. For a second picture the button may already
  // be pressed, so the test has to poll for something else.
  await expect.element(button('Add Image')).toHaveAttribute('aria-pressed', 'true');
}

test('the first opening hands over and stores the defaults', async () => {
  await open();
  await expect.element(page.getByText('Español')).toBeVisible();
  const options = await submit();
  expect(options).toMatchObject({
    durationPerStep: null,
    ttsSettings: { voiceGender: 'female', voiceName: 'es-ES-Wavenet-C', speakingRate: 1 },
    musicConfig: { enabled: true, volume: 0.2, defaultTrack: 'luxury_chill.mp3' },
    backgroundImage: expect.objectContaining({ type: 'image/jpeg' }),
  });
  expect({ ...localStorage }).toMatchObject({
    veldo_gradient_color: '#4F46E5',
    veldo_gradient_template: '1',
    veldo_bg_opacity: '40',
    veldo_include_subtitles: 'true',
    veldo_ending_text: 'Thank you for watching.',
  });
});

test('stored choices come back, an empty ending text too; at full opacity there is no picture', async () => {
  // The stored 4 is expected back as 3, both in the options and in storage, and the stored word
  // `no` reads as off.
  localStorage.setItem('veldo_gradient_template', '4');
  localStorage.setItem('veldo_bg_opacity', '100');
  // An empty text must be told apart from a missing key, which gives the default `Thank you for
  // watching.`
  localStorage.setItem('veldo_ending_text', '');
  localStorage.setItem('veldo_include_subtitles', 'no');
  localStorage.setItem('veldo_music_track', 'retro_night.mp3');
  await open();
  await page.getByRole('switch', { name: 'AI Neural Voice Narration' }).click();
  expect(await submit()).toMatchObject({
    durationPerStep: 5,
    ttsSettings: null,
    gradientTemplate: 3,
    backgroundImage: undefined,
    endingText: '',
    includeSubtitles: false,
    musicConfig: { defaultTrack: 'retro_night.mp3' },
  });
  expect(localStorage.getItem('veldo_gradient_template')).toBe('3');
});

test.each([
  ["the export template's background wins over a stored picture", false, '#00ff00'],
  ['a stored picture is not faded', true, '#ff0000'],
])('%s', async (_name, customizes, color) => {
  localStorage.setItem('veldo_bg_image', await dataUrlOf(await paint(16, 9, '#ff0000')));
  await open({ contentBackgroundImage: await dataUrlOf(await paint(16, 9, '#00ff00')) });
  if (customizes) await button('Customize design').click();
  const { backgroundImage = new Blob() } = await submit();
  // An exact match rules out fading, which would mix another color into the pure red or green.
  expect((await readPixels(backgroundImage)).at(1, 1)).toBe(color);
});

test('a picture that is too large to store is used, and displaces the stored one', async () => {
  const picture = await paint(16, 9, '#ff0000');
  await open();
  await chooseImage(picture);
  // The small picture must be in storage first, or the later `null` would prove nothing.
  await expect.poll(() => localStorage.getItem('veldo_bg_image')).toMatch(/^data:image\/png/);
  // Zero bytes after the end of the PNG make the file large and leave the picture as it was. As
  // base64, 6,000,000 bytes take 8,000,000 characters, more than the browser lets `localStorage`
  // hold.
  await chooseImage(new Blob([picture, new Uint8Array(6_000_000)]));
  await expect.poll(() => localStorage.getItem('veldo_bg_image')).toBeNull();
  expect((await submit()).backgroundImage?.size).toBeGreaterThan(6_000_000);
});

test("the user's own music needs its file", async () => {
  await open();
  // Music is on by default, so choosing an upload without a file blocks the export. Switching the
  // music off lifts the block.
  await page.getByRole('radio', { name: 'Upload MP3' }).click();
  await expect.element(submitButton()).toBeDisabled();
  await page.getByRole('switch', { name: 'Background Music' }).click();
  await expect.element(submitButton()).toBeEnabled();
});

test('a sample that was stopped is not played when it arrives, and one that plays ends with the dialog', async () => {
  const play = vi.spyOn(HTMLMediaElement.prototype, 'play');
  const late = Promise.withResolvers<string>();
  // Keeps the music sample's path pending, so that Stop is pressed while the sample is still
  // loading.
  api.getAssetPath.mockReturnValue(late.promise);
  // Makes the scripted speech long enough to be still playing when `paused` is checked and the
  // dialog unmounts.
  const text = 'long '.repeat(500);
  const speech = { text, languageCode: '', voiceName: '', speakingRate: 1 };
  api.synthesizeSpeech.mockResolvedValue(scriptedAnswer('synthesizeSpeech', speech));
  const dialog = await open();
  await button('Preview').last().click();
  await button('Stop').click();
  late.resolve('/late.mp3');

  await button('Preview').first().click();
  // Takes the first element that was ever played. Had the stopped sample played after all, it
  // would be found here instead of the speech.
  const audio = await vi.waitUntil(() => play.mock.contexts[0] as HTMLAudioElement, 30_000);
  expect([audio.src.slice(0, 5), audio.paused]).toEqual(['blob:', false]);
  await dialog.unmount();
  expect(audio.paused).toBe(true);
});
