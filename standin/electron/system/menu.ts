/*
 * Keeps menus as plain data, so that an entry can be chosen by a path of labels. buildFromTemplate
 * and the MenuItem constructor call each other to build nested menus. choose() walks the same tree
 * down to the innermost item and runs its click handler. The application menu is a static field
 * shared by the whole process.
 */
import type { MenuItemConstructorOptions } from 'electron';
import { asReal } from '../shell-event';

type Click = NonNullable<MenuItemConstructorOptions['click']>;

export class MenuItem {
  readonly label: string;
  readonly type: NonNullable<MenuItemConstructorOptions['type']>;
  readonly submenu: Menu | undefined;
  enabled: boolean;
  readonly #click: Click | undefined;

  constructor({ label, role, type, submenu, enabled, click }: MenuItemConstructorOptions) {
    this.label = label ?? role ?? '';
    // An entry with a submenu gets the type 'submenu' even if the template names none.
    this.type = type ?? (submenu ? 'submenu' : 'normal');
    this.submenu = Array.isArray(submenu)
      ? Menu.buildFromTemplate(submenu)
      : (submenu as unknown as Menu | undefined);
    this.enabled = enabled ?? true;
    this.#click = click;
  }

  choose() {
    // enabled is read at the moment of choosing, so the program may change it after the menu was
    // built.
    if (!this.enabled) throw new Error(`The entry "${this.label}" is disabled`);
    const event = { triggeredByAccelerator: false } as Electron.KeyboardEvent;
    this.#click?.(asReal<Electron.MenuItem>(this), undefined, event);
  }
}

/** Stored but not rendered: tests choose items by label. */
export class Menu {
  /** Undefined while Electron's default menu is in place. */
  static #application: Menu | null | undefined;

  static hasDefaultMenu() {
    return Menu.#application === undefined;
  }

  static setApplicationMenu(menu: Menu | null) {
    Menu.#application = menu;
  }

  static getApplicationMenu() {
    // A menu that was never set and one removed with null look alike here; hasDefaultMenu() tells
    // them apart.
    return Menu.#application ?? null;
  }

  static buildFromTemplate(template: readonly (MenuItemConstructorOptions | MenuItem)[]) {
    const menu = new Menu();
    for (const item of template)
      menu.append(
        item instanceof MenuItem ? item : new MenuItem(item as MenuItemConstructorOptions),
      );
    return menu;
  }

  readonly items: MenuItem[] = [];

  append(item: MenuItem) {
    this.items.push(item);
  }

  /** Clicks the item at a path of labels, outermost first. */
  choose([label, ...inner]: readonly string[]): void {
    const item = this.items.find((candidate) => candidate.label === label);
    if (!item) throw new Error(`No entry "${label}" among: ${this.labels().join(', ')}`);
    // ['File', 'Open'] finds File here, and its submenu is then asked for ['Open'], where no inner
    // labels remain and the item itself is clicked.
    if (inner.length) item.submenu?.choose(inner);
    else item.choose();
  }

  labels() {
    return this.items.filter(({ type }) => type !== 'separator').map(({ label }) => label);
  }
}
