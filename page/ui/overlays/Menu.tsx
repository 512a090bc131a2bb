import {
  createContext,
  use,
  useEffect,
  useRef,
  useState,
  type ComponentProps,
  type KeyboardEvent,
  type MouseEvent,
  type ReactElement,
  type ReactNode,
} from 'react';
import { flushSync } from 'react-dom';
import type { Point } from '#model/geometry';
import type { Glyph } from '../glyphs';
import { Icon } from '../Icon';
import { Popup, usePopup, type PopupButtonProps } from './Popup';

/** The arrow keys also reach the buttons in a row that is marked with `data-menu-controls`. */
const focusableItems = ':is(.menu-item, [data-menu-controls] button):enabled';

/** Closes the whole menu from any submenu. */
const CloseMenu = createContext<() => void>(() => undefined);

/** Closes the menu around the calling component, for an item that has kept it open. */
export function useCloseMenu(): () => void {
  return use(CloseMenu);
}

interface MenuProps {
  /** `(props) => <IconButton {...props} icon="more_vert" title={t('…')} />` */
  button(props: PopupButtonProps & { readonly 'aria-haspopup': 'menu' }): ReactNode;
  /** Aligns the menu with the button's right edge. */
  readonly end?: boolean;
  readonly above?: boolean;
  readonly className?: string;
  /** MenuItems, SubMenus, and `<hr />` between groups. */
  readonly children: ReactNode;
}

/** A button with a drop-down menu. */
export function Menu({ button, end, above, className, children }: MenuProps) {
  const popup = usePopup();
  const side = above ? 'above' : 'below';
  return (
    <>
      {button({ ...popup.button, 'aria-haspopup': 'menu' })}
      {popup.open && (
        <CloseMenu value={popup.close}>
          <MenuPanel {...popup.panel} place={end ? `${side}-end` : side} className={className}>
            {children}
          </MenuPanel>
        </CloseMenu>
      )}
    </>
  );
}

interface ContextMenuProps {
  readonly at: Point;
  readonly className?: string;
  onClose(): void;
  readonly children: ReactNode;
}

/** A menu at the pointer position: `at={{ x: event.clientX, y: event.clientY }}`. */
export function ContextMenu({ at, className, onClose, children }: ContextMenuProps) {
  return (
    <CloseMenu value={onClose}>
      <MenuPanel anchor={at} className={className} onClose={onClose}>
        {children}
      </MenuPanel>
    </CloseMenu>
  );
}

function MenuPanel({ className = '', onKeyDown, ...rest }: ComponentProps<typeof Popup>) {
  const closeAll = use(CloseMenu);
  function handleKey(event: KeyboardEvent<HTMLDivElement>) {
    onKeyDown?.(event);
    // Close synchronously, so that Tab moves on from the button and a dialog can trap the focus.
    if (event.key === 'Tab') return flushSync(closeAll);
    const items = [...event.currentTarget.querySelectorAll<HTMLElement>(focusableItems)].filter(
      (item) => item.closest('[role="menu"]') === event.currentTarget,
    );
    const next = itemFor(event.key, items);
    if (!next) return;
    event.preventDefault();
    next.focus();
  }
  return <Popup {...rest} role="menu" className={`menu ${className}`} onKeyDown={handleKey} />;
}

/** Returns the item a key should focus: arrows wrap around, a letter jumps to the next match. */
function itemFor(key: string, items: readonly HTMLElement[]): HTMLElement | undefined {
  const at = items.findIndex((item) => item === document.activeElement);
  const ahead = [...items.slice(at + 1), ...items.slice(0, at + 1)];
  switch (key) {
    case 'ArrowDown':
      return ahead[0];
    case 'ArrowUp':
      return items.at(at > 0 ? at - 1 : -1);
    case 'Home':
      return items[0];
    case 'End':
      return items.at(-1);
    default:
      return key.length === 1 && key !== ' '
        ? ahead.find((item) => labelOf(item).startsWith(key.toLowerCase()))
        : undefined;
  }
}

function labelOf(item: HTMLElement): string {
  return item.querySelector('.label')?.textContent.trim().toLowerCase() ?? '';
}

interface MenuItemProps {
  readonly id?: string;
  readonly icon?: Glyph | ReactElement;
  /** Runs after the menu has closed. */
  onSelect(event: MouseEvent): void;
  /** Makes the item checkable and sets its state. */
  readonly checked?: boolean;
  /** Keeps the menu open after selection, for toggles. */
  readonly keepOpen?: boolean;
  /** Selects on the mouse press, without taking the focus: for commands on selected text. */
  readonly selectOnPress?: boolean;
  readonly danger?: boolean;
  readonly disabled?: boolean;
  readonly busy?: boolean;
  /** Shown at the end of the row: the keyboard shortcut, e.g. `Ctrl + D`, or a mark. */
  readonly shortcut?: string;
  readonly title?: string;
  readonly children: ReactNode;
}

/** An item of a Menu. */
export function MenuItem({
  id,
  icon,
  onSelect,
  checked,
  keepOpen,
  selectOnPress,
  danger,
  disabled,
  busy,
  shortcut,
  title,
  children,
}: MenuItemProps) {
  const close = use(CloseMenu);
  function select(event: MouseEvent) {
    if (!keepOpen) close();
    onSelect(event);
  }
  function handleMouseDown(event: MouseEvent) {
    if (!selectOnPress || event.button !== 0) return;
    event.preventDefault();
    select(event);
  }
  return (
    <button
      type="button"
      id={id}
      role={checked === undefined ? 'menuitem' : 'menuitemcheckbox'}
      aria-checked={checked}
      data-autofocus={checked || undefined}
      aria-busy={busy}
      disabled={disabled || busy}
      title={title}
      className={`menu-item ${danger ? 'danger' : ''}`}
      onMouseDown={handleMouseDown}
      onClick={select}
    >
      {typeof icon === 'string' ? <Icon name={icon} /> : icon}
      <span className="label">{children}</span>
      {shortcut && <kbd>{shortcut}</kbd>}
    </button>
  );
}

interface SubMenuProps {
  readonly icon?: Glyph | ReactElement;
  readonly label: ReactNode;
  readonly disabled?: boolean;
  readonly title?: string;
  readonly children: ReactNode;
}

/** A Menu item that opens a nested menu. */
export function SubMenu({ icon, label, disabled, title, children }: SubMenuProps) {
  const [open, setOpen] = useState(false);
  const button = useRef<HTMLButtonElement>(null);
  const delay = useRef<number>(undefined);
  useEffect(() => () => clearTimeout(delay.current), []);

  /** The delay lets the pointer cross other items on its way to the submenu. */
  function setOpenDelayed(next: boolean) {
    clearTimeout(delay.current);
    delay.current = window.setTimeout(() => setOpen(next), next ? 150 : 300);
  }
  return (
    <div
      role="none"
      onPointerEnter={() => !disabled && setOpenDelayed(true)}
      onPointerLeave={() => setOpenDelayed(false)}
    >
      <button
        ref={button}
        type="button"
        role="menuitem"
        aria-haspopup="menu"
        aria-expanded={open}
        disabled={disabled}
        title={title}
        className="menu-item"
        onClick={() => setOpen(true)}
        onKeyDown={(event) => event.key === 'ArrowRight' && setOpen(true)}
      >
        {typeof icon === 'string' ? <Icon name={icon} /> : icon}
        <span className="label">{label}</span>
        <Icon name="chevron_right" className="ml-auto" />
      </button>
      {open && (
        <MenuPanel
          anchor={button}
          place="beside"
          onClose={() => setOpen(false)}
          onKeyDown={(event) => event.key === 'ArrowLeft' && setOpen(false)}
        >
          {children}
        </MenuPanel>
      )}
    </div>
  );
}
