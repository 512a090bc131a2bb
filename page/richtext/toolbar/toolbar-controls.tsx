/*
 * Draws controls for formatting a text: a button, a colour chooser and a menu of block types. The
 * button and the menu cancel the mouse press, so that the focus stays in the text, and hand the
 * choice to a callback of their owner. The colour chooser works on the editing area directly: it
 * remembers the selection at the mouse press and restores it before it runs its command for a
 * reported colour.
 */
import type { MouseEvent } from 'react';
import { Button, IconButton } from '#page/ui/controls/Button';
import type { Glyph } from '#page/ui/glyphs';
import { Icon } from '#page/ui/Icon';
import { Menu, MenuItem } from '#page/ui/overlays/Menu';
import { useTranslation } from '#page/ui/text/translation';
import type { EditingArea } from '../editing-area';
import { colorAtSelection, type BlockType, type ColorCommand } from './formats';

interface ToolbarButtonProps {
  readonly icon: Glyph;
  readonly title: string;
  readonly active?: boolean;
  onPress(): void;
}

/** Acts on the mouse press and cancels it, so that the text keeps the focus and its selection. A key clicks the button. */
export function ToolbarButton({ icon, title, active, onPress }: ToolbarButtonProps) {
  function handleMouseDown(event: MouseEvent) {
    event.preventDefault();
    // Other mouse buttons are cancelled too, but do nothing. The click that follows a mouse press
    // has a detail of 1 or more and is skipped below, so one press runs onPress once; a click from
    // the keyboard has 0.
    if (event.button === 0) onPress();
  }
  return (
    <IconButton
      small
      icon={icon}
      title={title}
      aria-pressed={active}
      onMouseDown={handleMouseDown}
      onClick={({ detail }) => detail === 0 && onPress()}
    />
  );
}

interface ColorPickerButtonProps {
  readonly area: EditingArea;
  readonly command: ColorCommand;
  readonly icon: Glyph;
  readonly title: string;
}

/** An icon under the system's colour chooser. Each colour it reports goes to the same text. */
export function ColorPickerButton({ area, command, icon, title }: ColorPickerButtonProps) {
  function handleMouseDown(event: MouseEvent<HTMLInputElement>) {
    event.preventDefault(); // the text stays visibly selected
    area.rememberSelection();
    // The chooser only reports changes: left on the last colour, it could not apply that one again.
    const color = colorAtSelection(command);
    if (color) event.currentTarget.value = color;
  }
  function handleColor(color: string) {
    // React's onInput fires again and again while a colour is dragged, so this runs before each
    // command, not just the first.
    area.restoreSelection();
    area.run(command, color);
  }
  return (
    <span className="btn btn-icon btn-sm relative outline-primary has-focus-visible:outline-2">
      <Icon name={icon} />
      <input
        type="color"
        title={title}
        aria-label={title}
        className="absolute inset-0 size-full cursor-pointer opacity-0"
        onMouseDown={handleMouseDown}
        onInput={(event) => handleColor(event.currentTarget.value)}
      />
    </span>
  );
}

/**
 * The order here is the order in the menu. The button's own label is looked up by the current
 * type, so a type that is missing here, such as pre, needs a translation too.
 */
const BLOCK_STYLES = [
  { type: 'p', preview: '' },
  { type: 'h1', preview: 'text-xl font-semibold' },
  { type: 'h2', preview: 'text-lg font-semibold' },
  { type: 'h3', preview: 'text-base font-semibold' },
] as const;

interface BlockStyleMenuProps {
  readonly current: BlockType;
  onSelect(type: BlockType): void;
}

export function BlockStyleMenu({ current, onSelect }: BlockStyleMenuProps) {
  const { t } = useTranslation();
  return (
    <Menu
      button={(props) => (
        <Button
          {...props}
          small
          kind="quiet"
          className="min-w-32 justify-between pr-1"
          onMouseDown={(event) => event.preventDefault()}
        >
          {t(`richTextEditor.blockStyles.${current}`)}
          <Icon name="arrow_drop_down" />
        </Button>
      )}
    >
      {BLOCK_STYLES.map(({ type, preview }) => (
        <MenuItem key={type} selectOnPress onSelect={() => onSelect(type)}>
          <span className={preview}>{t(`richTextEditor.blockStyles.${type}`)}</span>
        </MenuItem>
      ))}
    </Menu>
  );
}
