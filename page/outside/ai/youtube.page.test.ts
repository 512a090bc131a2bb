import { expect, test, vi } from 'vitest';

vi.mock('./request', async (original) => ({
  ...(await original<typeof import('./request')>()),
  requireToken: async () => 'token',
}));

import { splitDetails } from '#page/ui/text/Details';
import { generateGuideFromYoutube } from './youtube';

test('a video that FFmpeg cannot read fails with its reason in one sentence', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const output = 'ffmpeg version 7\nvideo.mp4: Invalid data found when processing input';
  vi.stubGlobal('desktopApi', { processYoutubeVideo: () => Promise.reject(new Error(output)) });
  const work = generateGuideFromYoutube('https://youtu.be/a', 'en', new AbortController().signal);
  const error = await work.catch((cause: Error) => cause);
  const [sentence, details] = splitDetails((error as Error).message);
  expect(sentence).toMatch(/damaged|dañado/);
  expect(details).toContain('Invalid data');
});
