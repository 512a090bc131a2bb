import { beforeEach, describe, expect, test, vi } from 'vitest';

vi.hoisted(() => vi.stubGlobal('navigator', { language: 'en' }));
vi.mock('#page/drawing/pictures');
vi.mock('#page/guides/store', () => import('#page/guides/testing/memory-store'));
vi.mock('#page/outside/ai');
vi.mock('#page/outside/cloud/logs/logs');
vi.mock('#page/outside/connectivity');
vi.mock('#page/outside/desktop', () => ({
  desktop: { isRecording: vi.fn(), processUrl: vi.fn() },
}));
vi.mock('#page/outside/media-folder');
vi.mock('#page/ui/text/sanitize', () => ({}));
vi.mock('./video-frames');
vi.mock('./word/convert');

import { changeGuide } from '#page/guides/open-guide';
import { setLibraryActiveFilter } from '#page/hub/new-guide-defaults';
import { currentHub } from '#page/hub/store';
import * as ai from '#page/outside/ai';
import { isOnline } from '#page/outside/connectivity';
import { desktop } from '#page/outside/desktop';
import { withMediaFolder } from '#page/outside/media-folder';
import type { SafeHtml } from '#page/ui/text/sanitize';
import { answerModal } from '#page/ui/testing/modals';
import { answerWith, resetGeneration } from '../testing/generation-setup';
import { runImageImportGeneration } from './images';
import { runPdfImportGeneration } from './pdf';
import { handleCreateGuideFromAIResponse, handleCreateGuideFromPrompt } from './prompt';
import { handleVideoFileSelected } from './video';
import { extractFrames, UnsupportedVideo } from './video-frames';
import { runUrlImportGeneration } from './web-page';
import { wordToHtml } from './word/convert';
import { handleDocxImport } from './word/import';
import { handleStartYoutubeImport } from './youtube';

const processUrl = vi.mocked(desktop.processUrl);
const pictures = (count: number) => Array.from({ length: count }, () => new Blob(['picture']));
const image = { data: new Uint8Array(1), mimeType: 'image/png' };
const webPage = { title: 'Page', textContent: 'Text', images: [image, image] };
const video = new File(['video'], 'demo.final.mp4', { type: 'video/mp4' });
const frameIndexes = () => currentHub().currentGuide?.steps.map(({ frameIndex }) => frameIndex);
const cancel = () => currentHub().jobs[0]?.cancel();

/** An untitled answer with one step for each index. */
function draft(...indexes: readonly (number | undefined)[]): ai.AiGuideDraft {
  const steps = indexes.map((frameIndex) => ({ title: 'Step', description: '', frameIndex }));
  return { guideTitle: '', guideDescription: '', tags: [], steps, isUnreadable: false };
}

function answerAll(answer: ai.AiGuideDraft): void {
  vi.mocked(ai.generateGuideFromImages).mockResolvedValue(answer);
  vi.mocked(ai.generateGuideFromPdf).mockResolvedValue(answer);
  vi.mocked(ai.generateGuideFromWebpage).mockResolvedValue(answer);
  vi.mocked(ai.generateVideoChunk).mockResolvedValue(answer);
  vi.mocked(ai.generateGuideFromYoutube).mockResolvedValue({ ...answer, frames: [], language: '' });
}

beforeEach(() => {
  resetGeneration();
  processUrl.mockResolvedValue(webPage);
  vi.mocked(extractFrames).mockResolvedValue({ frames: pictures(20), width: 640, height: 360 });
  answerAll(draft());
});

describe.each([
  ['images', () => runImageImportGeneration(pictures(2)), 'Guía de 2 imágenes', null],
  ['a PDF', () => runPdfImportGeneration(new File(['%PDF'], 'Manual.PDF')), 'Manual', null],
  ['a web page', () => runUrlImportGeneration('https://example.com'), 'Page', null],
  ['a video', () => handleVideoFileSelected(video), 'demo.final', 'folder'],
  ['YouTube', () => handleStartYoutubeImport('youtu.be/x'), 'YouTube Video Guide', 'folder'],
])('from %s', (_name, run, title, folderId) => {
  test('the guide gets its fallback title and its folder', async () => {
    setLibraryActiveFilter({ type: 'folder', id: 'folder' });
    await run();
    expect(currentHub().currentGuide).toMatchObject({ title, folderId });
  });

  test('an answer that is no JSON fails', async () => {
    answerAll({ ...draft(), isUnreadable: true });
    await run();
    expect(currentHub()).toMatchObject({ view: 'error', guides: [] });
  });

  test('a failure can be tried again, once', async () => {
    answerAll({ ...draft(), isUnreadable: true });
    await run();
    answerAll(draft());
    currentHub().error?.recovery?.onRetry?.();
    await expect.poll(() => currentHub().view).toBe('viewer');
    expect(currentHub().currentGuide?.title).toBe(title);
    expect(currentHub().notifications.map(({ status }) => status)).not.toContain('error');
  });
});

test('steps beyond the last image have no frame index', async () => {
  answerAll(draft(undefined, undefined, undefined));
  await runImageImportGeneration(pictures(2));
  expect(frameIndexes()).toEqual([0, 1, undefined]);
});

test('a YouTube result is stored without asking whether the machine is online', async () => {
  vi.mocked(isOnline).mockResolvedValue(false);
  await handleStartYoutubeImport('youtu.be/x');
  expect(currentHub().view).toBe('viewer');
});

describe('a web page', () => {
  test('gives each picture to the first step that names it, and drops indexes without one', async () => {
    answerAll(draft(1, 1, 0, 2, -1, 0.5));
    await runUrlImportGeneration('https://example.com');
    expect(frameIndexes()).toEqual([1, undefined, 0, undefined, undefined, undefined]);
  });

  test('that arrives after a cancel is ignored', async () => {
    processUrl.mockImplementation(async () => {
      cancel();
      return webPage;
    });
    await runUrlImportGeneration('https://example.com');
    expect(currentHub()).toMatchObject({ view: 'library', guides: [], notifications: [] });
    expect(ai.generateGuideFromWebpage).not.toHaveBeenCalled();
  });
});

describe('a video', () => {
  test("counts each chunk's indexes from its first picture, and drops steps past the last", async () => {
    answerAll(draft(undefined, 5));
    await handleVideoFileSelected(video);
    expect(frameIndexes()).toEqual([0, 5, 5, 10, 10, 15, 15]);
  });

  test('without AI sends nothing, and makes a step of each picture', async () => {
    vi.mocked(isOnline).mockResolvedValue(false);
    const done = handleVideoFileSelected(video);
    await answerModal('cancel');
    await done;
    expect(frameIndexes()).toEqual([...Array(20).keys()]);
    expect(ai.generateVideoChunk).not.toHaveBeenCalled();
  });

  describe('of an unsupported codec', () => {
    const cause = new UnsupportedVideo();
    const converted = new File(['webm'], 'demo.webm', { type: 'video/webm' });
    beforeEach(() => vi.mocked(extractFrames).mockRejectedValueOnce(cause));

    test('is converted, and the guide gets the converted one', async () => {
      vi.mocked(withMediaFolder).mockResolvedValue(converted);
      await handleVideoFileSelected(video);
      expect(currentHub().currentGuide?.videoFiles).toEqual([converted]);
    });

    test('is refused for that reason if it cannot be converted', async () => {
      vi.mocked(withMediaFolder).mockRejectedValue(new Error('moov atom not found'));
      await handleVideoFileSelected(video);
      expect(currentHub().view).toBe('error');
      expect(console.error).toHaveBeenCalledWith(expect.anything(), cause);
    });

    test.each(['Failed to start ffmpeg. Install ffmpeg.', 'ffmpeg:\nNo space left on device'])(
      'fails with the reason if the file is not to blame: %j',
      async (reason) => {
        const failure = new Error(reason);
        vi.mocked(withMediaFolder).mockRejectedValue(failure);
        await handleVideoFileSelected(video);
        expect(console.error).toHaveBeenCalledWith(expect.anything(), failure);
      },
    );
  });
});

describe('Word files', () => {
  const files = ['One.docx', 'Two.docx', 'Three.DOCX'].map((name) => new File([], name));
  const titles = () => currentHub().guides.map(({ title }) => title);
  const html = '<p>Text</p>' as SafeHtml;

  test('one that fails is named, and the others are imported', async () => {
    vi.mocked(wordToHtml)
      .mockResolvedValue(html)
      .mockResolvedValueOnce(html)
      .mockRejectedValueOnce(new Error('No zip'));
    await handleDocxImport(files);
    expect(titles().toSorted()).toEqual(['One', 'Three.DOCX']);
    expect(currentHub()).toMatchObject({
      view: 'library',
      notifications: [
        { message: '2 of 3 files imported successfully.' },
        { title: 'Error importing: Two.docx', message: 'No zip' },
      ],
    });
  });

  test('the only one waits under the bell if its user is typing by then', async () => {
    vi.mocked(wordToHtml).mockImplementation(async () => {
      vi.stubGlobal('document', { activeElement: { matches: () => true } });
      return html;
    });
    await handleDocxImport(files.slice(0, 1));
    expect(currentHub()).toMatchObject({ view: 'library', notifications: [{ read: false }] });
    await currentHub().notifications[0]?.action?.run();
    expect(currentHub().currentGuide?.title).toBe('One');
  });

  test('all of them failing is no success', async () => {
    vi.mocked(wordToHtml).mockRejectedValue(new Error('No zip'));
    await handleDocxImport(files);
    expect(currentHub().notifications[0]).toMatchObject({
      status: 'error',
      message: '0 of 3 files imported successfully.',
    });
  });

  test('a cancel keeps what is stored, opens nothing and still sums up', async () => {
    vi.mocked(wordToHtml).mockImplementation(async () => {
      cancel();
      return html;
    });
    await handleDocxImport(files);
    expect(titles()).toEqual(['One']);
    expect(currentHub()).toMatchObject({
      view: 'library',
      notifications: [{ message: '1 of 3 files imported successfully.' }],
    });
  });
});

describe('from text alone', () => {
  beforeEach(() => {
    vi.mocked(ai.generateStepsFromPrompt).mockResolvedValue(answerWith('First').steps);
    vi.mocked(ai.generateImageFromPrompt).mockRejectedValue(new Error('No image'));
    vi.mocked(ai.generateGuideTitle).mockResolvedValue('AI title');
    vi.mocked(ai.generateGuideDescription).mockResolvedValue('About' as SafeHtml);
    vi.mocked(ai.generateTagsForGuide).mockResolvedValue(['Tag']);
  });

  test('"$&" in a topic stays as typed', async () => {
    const done = handleCreateGuideFromPrompt('Costs $& {0}');
    expect(currentHub().notifications[0]?.title).toBe('Generating guide: Costs $& {0}');
    await done;
  });

  test('the header is set on the guide as it then is, and a failed image is no failure', async () => {
    vi.mocked(ai.generateTagsForGuide).mockImplementation(async () => {
      await changeGuide(currentHub().guides[0]?.id ?? '', (guide) => ({
        ...guide,
        isFavorite: true,
      }));
      return ['Tag'];
    });
    await handleCreateGuideFromPrompt('Topic');
    const header = { title: 'AI title', name: 'AI title', description: 'About', tags: ['Tag'] };
    expect(currentHub().currentGuide).toMatchObject({ ...header, isFavorite: true, frames: [] });
    expect(frameIndexes()).toEqual([undefined]);
  });

  test('a guide keeps what is changed in it while its header is written', async () => {
    const mine = { title: 'Mine', tags: ['Own'] };
    vi.mocked(ai.generateTagsForGuide).mockImplementation(async () => {
      const { id = '' } = currentHub().guides[0] ?? {};
      await changeGuide(id, (guide) => ({ ...guide, ...mine }));
      return ['Tag'];
    });
    await handleCreateGuideFromPrompt('Topic');
    expect(currentHub().currentGuide).toMatchObject({ ...mine, description: 'About' });
  });

  test('if the tags fail, title and description are not applied either', async () => {
    vi.mocked(ai.generateTagsForGuide).mockRejectedValue(new Error('No tags'));
    const onCreated = vi.fn();
    await handleCreateGuideFromAIResponse('Yes', onCreated);
    expect(currentHub().currentGuide).toMatchObject({ title: 'Yes...', description: '' });
    expect(onCreated).toHaveBeenCalledOnce();
  });

  test("a failure with an assistant's answer shows at the top, and leaves the view", async () => {
    vi.mocked(ai.generateStepsFromPrompt).mockRejectedValue(new Error('No steps'));
    await handleCreateGuideFromAIResponse('Yes');
    expect(currentHub()).toMatchObject({ view: 'library', guides: [] });
    expect(currentHub().topErrors[0]?.message).toContain('No steps');
  });
});
