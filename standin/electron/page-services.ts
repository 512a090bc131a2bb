import type { EventEmitter } from 'node:events';
import { steerCapture } from './capture-choice';
import type { Owner } from './dialog';
import type { PageFrame } from './page-frame';
import type { Services } from './page/protocol';
import { defaultSession } from './session';
import { shellEvent } from './shell-event';

/** The window that shows a page, as far as the page concerns it. */
export interface Host extends Owner {
  painted(): void;
  /** Asks the program whether the window may go. */
  mayClose(): boolean;
  getPosition(): number[];
  setPosition(x: number, y: number): void;
}

interface Page extends EventEmitter {
  readonly mainFrame: PageFrame;
  getURL(): string;
  getZoomFactor(): number;
  setZoomFactor(factor: number): void;
}

type Served = 'contextMenu' | 'startMove' | 'moveBy' | 'setZoom' | 'mayUse' | 'chooseDisplay';

/** Answers what a page's side of the stand-in asks beyond messages and navigation. */
export function servicesFor(page: Page, host: Host): Pick<Services, Served> {
  let from = [0, 0];
  return {
    contextMenu({ x, y, ...about }) {
      // In pixels of the window, whatever the zoom of its page.
      const place = {
        x: Math.round(x * page.getZoomFactor()),
        y: Math.round(y * page.getZoomFactor()),
      };
      const spelling = { misspelledWord: '', dictionarySuggestions: [] };
      const details = { ...about, ...place, ...spelling, pageURL: page.getURL() };
      page.emit('context-menu', shellEvent({}), details);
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
      return steerCapture(allowed ? await defaultSession.chooseDisplay(page.mainFrame) : undefined);
    },
  };
}
