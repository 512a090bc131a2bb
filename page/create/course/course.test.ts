import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';

vi.hoisted(() => vi.stubGlobal('navigator', { language: 'en' }));
vi.mock('#page/drawing/pictures');
vi.mock('#page/guides/store', () => import('#page/guides/testing/memory-store'));
vi.mock('#page/outside/ai');
vi.mock('#page/outside/cloud/logs/logs');
vi.mock('#page/outside/connectivity');
vi.mock('#page/outside/download');
vi.mock('#page/ui/text/sanitize', () => ({}));

import { sampleGuide } from '#model/guide/testing/sample-guide';
import { handleEditStepStart } from '#page/guides/edit-boxes';
import { disk, emptyDisk, onDisk } from '#page/guides/testing/memory-store';
import { pretendOpen } from '#page/guides/testing/open-guide';
import type { Rewriting } from '#page/hub/guide-state';
import { handleClearNotifications } from '#page/hub/jobs/panel';
import { changeHub, currentHub } from '#page/hub/store';
import { setView } from '#page/hub/views';
import { generateGuideChunk } from '#page/outside/ai';
import { isOnline } from '#page/outside/connectivity';
import { downloadBlob } from '#page/outside/download';
import { currentModal, showAlert } from '#page/ui/overlays/modals';
import { answerModal } from '#page/ui/testing/modals';
import { runGuideGeneration } from '../recording/guide-from-recording';
import {
  admit,
  answerWith,
  bringNetworkBack,
  desktopApi,
  holdNextChunk,
  resetGeneration,
  holdsOnlyCopy,
} from '../testing/generation-setup';
import { numberedFrames, sampleRecording } from '../testing/sample-recording';
import { createGuide } from './create-guide';

beforeEach(resetGeneration);

const other = sampleGuide({
  id: 'other',
  userId: 'anna',
  steps: [{ id: 'step', title: 'Old', description: '' }],
});
const clickEntry = () => currentHub().notifications[0]?.action?.run();
const waitForGuide = () => expect.poll(() => currentHub().view).toBe('viewer');
const nextTask = () => new Promise((resolve) => setTimeout(resolve));

function openOther(): void {
  emptyDisk(other);
  setView('library');
  pretendOpen(other);
}

async function typeInOther(): Promise<void> {
  await handleEditStepStart('step');
  changeHub({ editStepTitle: 'Typed' });
}

function openImageEditor(): void {
  changeHub({ dialogs: [{ id: 1, name: 'imageEditor', props: {}, guideId: 'other' }] });
}

function focusField(): void {
  vi.stubGlobal('document', { activeElement: { matches: () => true } });
}

function offerUndo(task: Rewriting['task']): void {
  changeHub({ guideUndoState: { task, before: other, after: other, earlier: undefined } });
}

/** Starts a run and resolves once its request is under way. */
async function startRun(recording = sampleRecording()) {
  const asked = holdNextChunk();
  const running = runGuideGeneration(recording);
  const chunk = await asked;
  return {
    finish() {
      chunk.resolve(answerWith('One', 'Two'));
      return running;
    },
    fail() {
      chunk.reject(new Error('Broken'));
      return running;
    },
  };
}

describe('the open guide', () => {
  test('is saved with its open box when a run starts', async () => {
    openOther();
    await typeInOther();
    await startRun();
    expect(onDisk('other')?.steps[0]?.title).toBe('Typed');
    expect(currentHub()).toMatchObject({ view: 'generating', currentGuide: undefined });
  });

  test('stays if it cannot be saved, and the run goes on in the background', async () => {
    openOther();
    await typeInOther();
    disk.work = () => Promise.reject(new Error('Disk full'));
    const starting = startRun();
    await answerModal('dismiss');
    const run = await starting;
    disk.work = async () => undefined;
    await run.finish();
    expect(currentHub()).toMatchObject({ currentGuide: { id: 'other' }, editStepTitle: 'Typed' });
    expect(currentHub().notifications).toMatchObject([{ status: 'completed' }]);
  });

  test.each([
    ['its image editor is open', openImageEditor],
    ['the user dictates', () => changeHub({ dictation: { discard: vi.fn() } })],
  ])('stays while %s when a run starts', async (_what, begin) => {
    openOther();
    begin();
    await startRun();
    expect(currentHub()).toMatchObject({ view: 'viewer', currentGuide: { id: 'other' } });
  });

  describe.each(['finish', 'fail'] as const)('when a run in the background comes to %s', (end) => {
    test.each([
      ['an edit box', typeInOther],
      ['the title box', () => changeHub({ typedTitle: 'Typed' })],
      ['the image editor', openImageEditor],
      ['a question', () => showAlert('Delete this step?')],
      ['a text field', focusField],
      ['the Undo of a change of style', () => offerUndo('style')],
      ['a recording', () => desktopApi.isRecording.mockResolvedValue(true)],
    ])('stays while %s is open', async (_what, open) => {
      const run = await startRun();
      openOther();
      await open();
      await run[end]();
      expect(currentHub()).toMatchObject({ view: 'viewer', currentGuide: { id: 'other' } });
      expect(currentHub().notifications).toMatchObject([{ read: false, action: {} }]);
    });

    test('is otherwise saved, and gives way, also after a translation', async () => {
      const run = await startRun();
      openOther();
      offerUndo('translation');
      changeHub({ currentGuide: { ...other, title: 'Renamed' } });
      await run[end]();
      expect(onDisk('other')?.title).toBe('Renamed');
      expect(currentHub().view).toBe(end === 'fail' ? 'error' : 'viewer');
      expect(currentHub().currentGuide?.id).not.toBe('other');
    });
  });
});

describe('a cancel', () => {
  test.each(['finish', 'fail'] as const)('is silent, even if the request will %s', async (end) => {
    const run = await startRun();
    currentHub().jobs[0]?.cancel();
    await run[end]();
    expect(currentHub()).toMatchObject({ view: 'library', guides: [], notifications: [] });
  });

  test('during the final store comes too late', async () => {
    const run = await startRun();
    disk.work = async () => currentHub().jobs[0]?.cancel();
    await run.finish();
    expect(currentHub().view).toBe('viewer');
  });

  test('of the work after storing leaves the guide stored and unopened', async () => {
    await createGuide({
      title: 'Writing',
      run: async () => ({ title: 'Topic', steps: [] }),
      afterStoring: async () => currentHub().jobs[0]?.cancel(),
    });
    expect(currentHub()).toMatchObject({ view: 'library', guides: [{ title: 'Topic' }] });
  });
});

describe('a failed run', () => {
  test('offers the video, and a guide without AI, after which its other choices do nothing', async () => {
    const recording = sampleRecording();
    await (await startRun(recording)).fail();
    const { error, notifications } = currentHub();
    expect(error?.details).toBe('Broken');
    error?.recovery?.onDownloadVideo?.();
    const { file } = recording.result;
    await vi.waitFor(() => expect(downloadBlob).toHaveBeenCalledWith(file, 'take.webm'));

    error?.recovery?.onCreateGuideNoVideo?.();
    error?.recovery?.onRetry?.();
    await waitForGuide();
    await notifications[0]?.action?.run();
    expect(currentHub().guides).toMatchObject([{ title: 'New Document' }]);
    expect(currentHub().notifications).toHaveLength(1);
    expect(holdsOnlyCopy()).toBe(false);
  });

  test('in the library leaves only a retry, even if the list was cleared, which skips the probe', async () => {
    const run = await startRun();
    setView('library');
    await handleClearNotifications();
    await run.fail();
    expect(currentHub().view).toBe('library');
    expect(holdsOnlyCopy()).toBe(true);
    await clickEntry();
    expect(isOnline).toHaveBeenCalledOnce();
    expect(currentHub().notifications).toMatchObject([{ status: 'completed' }]);
  });

  test('keeps its recording when the guide cannot be stored', async () => {
    disk.work = () => Promise.reject('Disk full');
    await runGuideGeneration(sampleRecording());
    expect(currentHub().error?.details).toBe('An unknown error has occurred.');
    emptyDisk();
    currentHub().error?.recovery?.onRetry?.();
    await waitForGuide();
  });
});

describe('offline', () => {
  /** The first probe fails, and the later ones end as `later` does. */
  async function answerOffline(
    button: 'confirm' | 'cancel' | 'dismiss',
    later = Promise.resolve(false),
  ): Promise<void> {
    vi.mocked(isOnline).mockReturnValue(later).mockResolvedValueOnce(false);
    const running = runGuideGeneration(sampleRecording());
    expect(holdsOnlyCopy()).toBe(true);
    const question = await answerModal(button);
    expect(question).toMatchObject({ title: 'No internet connection', comesByItself: true });
    await running;
  }

  /** From then on, the test decides when the next probe is due. */
  function holdProbes(): void {
    vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
    onTestFinished(() => void vi.useRealTimers());
  }

  test('"Create without AI" needs no service', async () => {
    await answerOffline('cancel');
    expect(currentHub().currentGuide?.title).toBe('New Document');
    expect(generateGuideChunk).not.toHaveBeenCalled();
  });

  test('closing the dialog leaves a retry', async () => {
    await answerOffline('dismiss');
    expect(holdsOnlyCopy()).toBe(true);
    bringNetworkBack();
    await clickEntry();
    expect(currentHub().guides).toHaveLength(1);
  });

  test.each([
    ['the network returns, and the entry is clicked', true],
    ['the entry is clicked, and the network returns', false],
  ])('%s: one guide', async (_what, isNetworkFirst) => {
    await answerOffline('confirm');
    const [entry] = currentHub().notifications;
    expect(entry).toMatchObject({ title: 'Waiting for connection...', holdsOnlyCopy: true });
    vi.mocked(isOnline).mockResolvedValue(true);
    if (isNetworkFirst) bringNetworkBack();
    void entry?.action?.run();
    await waitForGuide();
    bringNetworkBack();
    await nextTask();
    expect(currentHub().guides).toHaveLength(1);
    expect(currentHub().notifications).toMatchObject([{ status: 'completed' }]);
  });

  test('a recording that is queued after the network has returned becomes its guide at once', async () => {
    holdProbes();
    await answerOffline('confirm', Promise.resolve(true));
    await waitForGuide();
    expect(currentHub().notifications).toMatchObject([{ status: 'completed' }]);
  });

  test('a queued recording becomes its guide when the AI service answers again, without an event', async () => {
    holdProbes();
    await answerOffline('confirm');
    vi.mocked(isOnline).mockResolvedValue(true);
    vi.advanceTimersByTime(30_000);
    await waitForGuide();
    expect(vi.getTimerCount()).toBe(0);
  });

  test.each([
    ['an edit box is open', typeInOther],
    ['a text field has the focus', focusField],
  ])('a queued recording goes on in the background while %s', async (_what, makeBusy) => {
    await answerOffline('confirm');
    openOther();
    await makeBusy();
    const before = currentHub();
    bringNetworkBack();
    await expect.poll(() => currentHub().guides).toHaveLength(1);
    const { view, currentGuide, editStepTitle } = before;
    expect(currentHub()).toMatchObject({ view, currentGuide, editStepTitle });

    // It waits under the bell, and opens once the user wants it.
    vi.stubGlobal('document', { activeElement: null });
    expect(currentHub().notifications).toMatchObject([{ status: 'completed', read: false }]);
    const opening = clickEntry();
    if (before.editingStepId) await answerModal('confirm');
    await opening;
    expect(currentHub().currentGuide?.title).toBe('AI guide');
  });

  test('a queued recording that the user has discarded stays gone', async () => {
    let endProbe = (_isOnline: boolean) => {};
    await answerOffline('confirm', new Promise((resolve) => (endProbe = resolve)));
    await Promise.all([handleClearNotifications(), answerModal('confirm')]);
    endProbe(true);
    bringNetworkBack();
    await nextTask();
    expect(currentHub()).toMatchObject({ guides: [], notifications: [] });
    expect(currentModal()).toBeUndefined();
  });
});

describe('another user', () => {
  test('does not get a recording that arrives: it waits for its own', async () => {
    admit('ben');
    const running = runGuideGeneration(sampleRecording());
    await nextTask();
    expect(currentHub()).toMatchObject({ view: 'library', jobs: [] });
    expect(holdsOnlyCopy('anna')).toBe(true);
    admit('anna');
    await running;
    expect(currentHub().currentGuide?.userId).toBe('anna');
  });

  test('who signs in during a run sends none of its requests', async () => {
    const run = await startRun(sampleRecording({ clickFrames: numberedFrames(16) }));
    admit('ben');
    const finished = run.finish();
    await nextTask();
    expect(generateGuideChunk).toHaveBeenCalledOnce();
    admit('anna');
    await finished;
    expect(currentHub().currentGuide?.steps).toHaveLength(16);
  });
});
