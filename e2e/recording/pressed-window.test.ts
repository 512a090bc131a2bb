/** What the desktop process learns from a real window manager about the window that a press went to. */
import { execFile } from 'node:child_process';
import { setTimeout as sleep } from 'node:timers/promises';
import { promisify } from 'node:util';
import { expect, onTestFinished, test, vi } from 'vitest';
import { type Display, createClient } from 'x11';
import { activeX11Window } from '#desktop/capture/x11-window';
import { startVirtualDisplay } from '#scripts/display.mjs';

/** A busy machine takes a while. */
const timeout = { timeout: 30_000 };

test('a press that closes its window: the bounds are the last ones, though its frame has gone', async () => {
  const display = await startVirtualDisplay();
  onTestFinished(display.stop);
  vi.stubEnv('DISPLAY', display.name);
  const { client, screen } = await new Promise<Display>((resolve, reject) => {
    createClient((error, opened) => (error ? reject(error) : resolve(opened)));
  });
  const [mainId, dialogId] = [client.AllocID(), client.AllocID()];
  for (const id of [mainId, dialogId]) {
    client.CreateWindow(id, screen[0].root, 0, 0, 300, 200);
    client.MapWindow(id);
  }
  const seen = async (pressedAt?: number) => ({
    withFrame: await activeX11Window('screen', pressedAt),
    content: await activeX11Window('window', pressedAt),
  });
  const opened = await vi.waitFor(async () => {
    // The window manager may have started after the windows.
    await promisify(execFile)('wmctrl', ['-i', '-a', String(dialogId)]);
    const { withFrame, content } = await seen();
    if (content?.id !== dialogId || !withFrame) throw new Error('The dialog is not active yet.');
    return { withFrame, content };
  }, timeout);

  // Nobody asks for the window between its move and the press.
  const { x, y } = opened.withFrame.bounds;
  client.ConfigureWindow(dialogId, { x: x - 30, y: y - 40 });
  await sleep(500);
  const pressedAt = performance.now();
  client.UnmapWindow(dialogId);
  await vi.waitUntil(async () => (await activeX11Window('screen'))?.id === mainId, timeout);
  const moved = (before: typeof opened.content) => ({
    ...before,
    bounds: { ...before.bounds, x: before.bounds.x - 30, y: before.bounds.y - 40 },
  });
  expect(await seen(pressedAt)).toEqual({
    withFrame: moved(opened.withFrame),
    content: moved(opened.content),
  });
});
