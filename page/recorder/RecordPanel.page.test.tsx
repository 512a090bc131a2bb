/*
 * Delivers recordings through a stubbed desktop bridge and counts the figures in the rendered
 * panel. Each message carries one click frame, so one figure stands for one recording.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import type { RecordingMessage } from '#model/capture/records';
import type { desktop } from '#page/outside/desktop';
import { beginSession } from '#page/session/session';
import { RecordPanel } from './RecordPanel';
import { receiveRecordings } from './recordings';

const recording = {
  result: { clickFrames: [{ frame: new Uint8Array(), width: 1, height: 1 }] },
  userId: 'anna',
} as unknown as RecordingMessage;

test('a recording is kept while no panel is shown, and only its user sees it', async () => {
  let arrive: (message: RecordingMessage) => void = () => undefined;
  vi.stubGlobal('desktopApi', {
    onProcessRecording(callback) {
      arrive = callback;
      return () => undefined;
    },
  } satisfies Partial<typeof desktop>);
  /** The panel as somebody finds it after signing in. */
  const pictures = async (uid: string) => {
    beginSession({ uid, email: '' });
    const { container, unmount } = await render(<RecordPanel />);
    return { count: () => container.querySelectorAll('figure').length, unmount };
  };
  // The store must listen before the message comes, and no panel is mounted yet.
  receiveRecordings();
  arrive(recording);
  const first = await pictures('anna');
  await expect.poll(first.count).toBe(1);
  await first.unmount();
  // The store still holds anna's recording, but ben's session selects another key.
  expect((await pictures('ben')).count()).toBe(0);
  const again = await pictures('anna');
  expect(again.count()).toBe(1);
  // With the panel mounted, the same message is added as a second recording, not merged.
  arrive(recording);
  await expect.poll(again.count).toBe(2);
});
