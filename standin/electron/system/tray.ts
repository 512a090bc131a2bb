/*
 * Keeps trays in the static set from construction until destroy(), and isDestroyed() merely asks
 * whether the tray is still in it. Images are accepted and ignored.
 */
import { EventEmitter } from 'node:events';
import type { Menu } from './menu';

/** Stored but not rendered: tests choose its menu items. */
export class Tray extends EventEmitter {
  static readonly all = new Set<Tray>();

  toolTip = '';
  menu: Menu | null = null;

  constructor(_image: unknown) {
    super();
    Tray.all.add(this);
  }

  setImage(_image: unknown) {}

  setToolTip(toolTip: string) {
    this.toolTip = toolTip;
  }

  setContextMenu(menu: Menu | null) {
    this.menu = menu;
  }

  destroy() {
    Tray.all.delete(this);
  }

  isDestroyed() {
    return !Tray.all.has(this);
  }
}
