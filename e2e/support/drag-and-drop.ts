import type { Page } from 'playwright-core';
import type { Point } from '#model/geometry';
import type { Program } from './driver';

const TIMEOUT_MS = 10_000;
/** The window system learns of the page's answer to a move only with a later move. */
const ROUND_TRIPS = 3;

/**
 * Drags a `draggable` element between two screen positions. The window system starts a drag and accepts a target in
 * its own time, so unlike `program.drag` this keeps the button down until the page has accepted the last position.
 */
export async function dragAndDrop(
  program: Program,
  page: Page,
  from: Point,
  to: Point,
): Promise<void> {
  const moveTo = ({ x, y }: Point) => program.run('xdotool', 'mousemove', `${x}`, `${y}`);
  const seen = await page.evaluateHandle(() => {
    const drag = { accepted: 0 };
    const listening = new AbortController();
    // Before the page's own handlers, which may stop the event, but looking at their answer.
    const options = { capture: true, signal: listening.signal };
    const count = (event: Event) => event.defaultPrevented && drag.accepted++;
    addEventListener('dragover', (event) => setTimeout(count, 0, event), options);
    addEventListener('drop', () => listening.abort(), options);
    return drag;
  });
  await moveTo(from);
  await program.run('xdotool', 'mousedown', '1');
  const deadline = Date.now() + TIMEOUT_MS;
  let moves = 0;
  for (let round = 0; round < ROUND_TRIPS; round++) {
    const { accepted } = await seen.jsonValue();
    while ((await seen.jsonValue()).accepted === accepted) {
      if (Date.now() > deadline) throw new Error('The page did not accept the drag.');
      await moveTo({ x: to.x, y: to.y + (moves++ % 2) });
    }
  }
  await program.run('xdotool', 'mouseup', '1');
}
