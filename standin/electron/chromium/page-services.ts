import type { EventEmitter } from 'node:events';
import { defaultSession } from '../network/session';
import type { Services } from '../page/protocol';
import { runtime } from '../runtime';
import { shellEvent } from '../shell-event';
import type { Owner } from '../system/dialog';
import { Menu } from '../system/menu';
import type { PageFrame } from '../windows/page-frame';
import { selectCaptureSource } from './capture-choice';
import { checkSpelling } from './spell-checker';

/** What a page needs from the window that hosts it. */
export interface Host extends Owner {
  painted(): void;
  /** Emits `close` and returns whether the app allowed it. */
  mayClose(): boolean;
  getPosition(): number[];
  setPosition(x: number, y: number): void;
}

interface Page extends EventEmitter {
  readonly mainFrame: PageFrame;
  getURL(): string;
  reload(): void;
  getZoomFactor(): number;
  setZoomFactor(factor: number): void;
}

type Served =
  'contextMenu' | 'reloadKey' | 'startMove' | 'moveBy' | 'setZoom' | 'mayUse' | 'chooseDisplay';

/** Handles a page's requests to the stand-in, other than IPC and navigation. */
export function servicesFor(page: Page, host: Host): Pick<Services, Served> {
  let from = [0, 0];
  let latestMenu = 0;
  return {
    async contextMenu({ x, y, word, ...about }) {
      // Convert CSS pixels to window pixels.
      const place = {
        x: Math.round(x * page.getZoomFactor()),
        y: Math.round(y * page.getZoomFactor()),
      };
      const languages = defaultSession.getSpellCheckerLanguages();
      const menu = ++latestMenu;
      const spelling = await checkSpelling(runtime().userData, languages, word);
      // A slow answer must not end up in the menu of a later click.
      if (menu !== latestMenu) return;
      const details = { ...about, ...place, ...spelling, pageURL: page.getURL() };
      page.emit('context-menu', shellEvent({}), details);
    },
    reloadKey() {
      if (Menu.hasDefaultMenu()) page.reload();
    },
    startMove() {
      from = host.getPosition();
    },
    moveBy(x, y) {
      const [left = 0, top = 0] = from;
      host.setPosition(left + x, top + y);
    },
    setZoom: (factor) => page.setZoomFactor(factor),
    mayUse: (permission, mediaTypes) =>
      defaultSession.mayUse(page, page.mainFrame, permission, mediaTypes),
    async chooseDisplay() {
      const allowed = await defaultSession.mayUse(page, page.mainFrame, 'display-capture', []);
      return selectCaptureSource(
        allowed ? await defaultSession.chooseDisplay(page.mainFrame) : undefined,
      );
    },
  };
}
