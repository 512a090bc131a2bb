/*
 * Passes platform, environment and trust to the check, so the results don't depend on the machine.
 */
import { expect, test, vi } from 'vitest';
import { hookObstacle } from './input-hook';

// The tested module imports Electron, which is replaced here.
vi.mock('electron', () => import('./testing/electron'));

test.each([
  ['linux', { XDG_SESSION_TYPE: 'wayland', DISPLAY: ':0' }, false, 'wayland'],
  ['linux', { XDG_SESSION_TYPE: 'x11', DISPLAY: ':0' }, false, undefined],
  ['linux', { XDG_SESSION_TYPE: 'tty' }, false, 'wayland'],
  ['darwin', {}, false, 'accessibility'],
  ['darwin', {}, true, undefined],
  ['win32', {}, false, undefined],
])('%s %j, trusted: %s: %s', (platform, environment, trusted, obstacle) => {
  expect(hookObstacle(platform, environment, () => trusted)).toBe(obstacle);
});
