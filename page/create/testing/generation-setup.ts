/** For tests in Node that mock the AI client, the pictures, the probe and the guide store. */
import { vi } from 'vitest';
import { compressImage, transformPicture } from '#page/drawing/pictures';
import { emptyDisk } from '#page/guides/testing/memory-store';
import { changeHub, currentHub, initialHub } from '#page/hub/store';
import { type AiChunkDraft, generateGuideChunk } from '#page/outside/ai';
import { isOnline, onNetworkReturn } from '#page/outside/connectivity';
import { pretendSignIn } from '#page/session/testing/sign-in';
import { closeAllModals } from '#page/ui/overlays/modals';

const network = new EventTarget();

/** Whether a job or a notification holds a recording: of this user, or without an argument of any user. */
export function holdsOnlyCopy(userId?: string): boolean {
  const { jobs, notifications } = currentHub();
  return [...jobs, ...notifications].some(
    (holder) => holder.holdsOnlyCopy && (userId === undefined || holder.userId === userId),
  );
}

export const desktopApi = { isRecording: vi.fn(async () => false) };

/** Anna is in the library, the machine is online, and the service names each step after its picture. */
export function resetGeneration(): void {
  vi.resetAllMocks();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.stubGlobal('window', new EventTarget());
  vi.stubGlobal('document', { activeElement: null });
  vi.stubGlobal('desktopApi', desktopApi);
  closeAllModals();
  emptyDisk();
  changeHub(initialHub);
  admit('anna');

  vi.mocked(transformPicture).mockImplementation(async (picture) => ({
    picture,
    width: 200,
    height: 100,
  }));
  vi.mocked(compressImage).mockImplementation(async (picture) => picture.slice());
  vi.mocked(generateGuideChunk).mockImplementation(async (frames, ...rest) => ({
    ...(rest[3] && { guideTitle: 'AI guide', guideDescription: '<p>About</p>', tags: ['crm'] }),
    ...answerWith(...frames.map(({ clickPoint }) => `Text ${clickPoint?.x}`)),
  }));
  vi.mocked(isOnline).mockResolvedValue(true);
  vi.mocked(onNetworkReturn).mockImplementation((callback) => {
    network.addEventListener('online', callback);
    return () => network.removeEventListener('online', callback);
  });
}

export function admit(name: string): void {
  pretendSignIn(name);
  changeHub({ isFullyAuthenticated: true, view: 'library' });
}

export function answerWith(...titles: readonly string[]): AiChunkDraft {
  return { steps: titles.map((title) => ({ title, description: '' })), isUnreadable: false };
}

interface HeldChunk {
  resolve(answer: AiChunkDraft): void;
  reject(cause: unknown): void;
}

/** Resolves when the next request is made, which the test then answers. */
export function holdNextChunk() {
  return new Promise<HeldChunk>((onAsked) => {
    vi.mocked(generateGuideChunk).mockImplementationOnce(
      () => new Promise((resolve, reject) => onAsked({ resolve, reject })),
    );
  });
}

export function bringNetworkBack(): void {
  vi.mocked(isOnline).mockResolvedValue(true);
  network.dispatchEvent(new Event('online'));
}
