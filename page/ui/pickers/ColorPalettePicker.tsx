/*
 * Lets the user change a colour through a swatch button, which mounts a palette for as long as its
 * popup is open. Pressing a palette colour reports it and then closes the popup; the system's
 * chooser, reached through a visually hidden colour input, reports without closing it. The parent
 * owns the colour: what is shown as selected is derived from `value` on each render.
 */
import { useEffect, useEffectEvent, useRef, type ComponentProps } from 'react';
import { Button } from '../controls/Button';
import { Popup, usePopup } from '../overlays/Popup';
import { useTranslation } from '../text/translation';

/** Creams, violets, greens, blues, pinks, then yellows and a near-black. */
const PALETTE_COLORS = [
  ['#FFF8F0', '#FFF0E5', '#FFE8D6', '#FFDDC1'],
  ['#E8DEFF', '#D4BBFF', '#C9A0FF', '#B388FF'],
  ['#C8FFF4', '#A7F3D0', '#6EE7B7', '#34D399'],
  ['#DBEAFE', '#93C5FD', '#60A5FA', '#3B82F6'],
  ['#FFD6E0', '#FFB3C6', '#FF8FAB', '#FF6B8A'],
  ['#FFF3C4', '#FBBF24', '#F59E0B', '#1E1E1E'],
].flat();

const SWATCH = 'flex-none border border-ink/25';
/**
 * The `size` prop applies to the opening swatch only; those inside the palette use `md`.
 */
const SIZES = { md: 'size-7 rounded-md', sm: 'size-6 rounded-sm' };
const HIGHLIGHT = 'ring-2 ring-ink ring-offset-1 ring-offset-raised';

interface ColorPalettePickerProps {
  /** "#rrggbb" */
  readonly value: string;
  /**
   * Palette colours arrive in upper case, such as `#FFF8F0`, those of the system's chooser in
   * lower case, so a caller that compares colours has to ignore case. The chooser can report
   * repeatedly while it is open.
   */
  onChange(color: string): void;
  readonly disabled?: boolean;
  readonly size?: keyof typeof SIZES;
  /** For a `<label htmlFor>`. */
  readonly id?: string;
}

/** A swatch that opens a palette of background colours, with the system's chooser for any other. */
export function ColorPalettePicker(props: ColorPalettePickerProps) {
  const { value, onChange, disabled, size = 'md', id } = props;
  const popup = usePopup();
  return (
    <>
      <button
        {...popup.button}
        type="button"
        id={id}
        title={value}
        disabled={disabled}
        className={`${SWATCH} ${SIZES[size]} disabled:opacity-50`}
        style={{ backgroundColor: value }}
      />
      {popup.open && <Palette {...popup.panel} value={value} onChange={onChange} />}
    </>
  );
}

interface PaletteProps extends Pick<ColorPalettePickerProps, 'value' | 'onChange'> {
  readonly anchor: ComponentProps<typeof Popup>['anchor'];
  onClose(): void;
}

function Palette({ value, onChange, anchor, onClose }: PaletteProps) {
  const { t } = useTranslation();
  const systemChooser = useRef<HTMLInputElement>(null);
  // The list is in upper case, so `#3b82f6` finds `#3B82F6`. A colour outside it, such as
  // `#123456`, gives undefined: no button is pressed, the first one is marked for the focus, and
  // an extra highlighted swatch shows the colour.
  const selected = PALETTE_COLORS.find((color) => color === value.toUpperCase());
  // Lets the effect subscribe once per mount and still call the latest `onClose`.
  const close = useEffectEvent(onClose);
  useEffect(() => {
    const handleScroll = () => close();
    // An element's scroll event does not bubble, so the window hears a scrolling parent only while
    // capturing. The removal below needs the same `capture` flag to find this listener.
    window.addEventListener('scroll', handleScroll, { capture: true });
    return () => window.removeEventListener('scroll', handleScroll, { capture: true });
  }, []);

  function choose(color: string) {
    onChange(color);
    onClose();
  }
  return (
    <Popup
      anchor={anchor}
      onClose={onClose}
      className="menu m-2 grid w-60 gap-3 p-3 [position-area:block-end_span-all]"
    >
      <div className="grid grid-cols-6 justify-items-center gap-y-2">
        {PALETTE_COLORS.map((color) => (
          <button
            key={color}
            type="button"
            title={color}
            aria-label={color}
            aria-pressed={color === selected}
            data-autofocus={color === (selected ?? PALETTE_COLORS[0]) || undefined}
            className={`${SWATCH} ${SIZES.md} transition-transform hover:scale-110 ${color === selected ? HIGHLIGHT : ''}`}
            style={{ backgroundColor: color }}
            onClick={() => choose(color)}
          />
        ))}
      </div>
      <div className="relative flex items-center gap-2 border-t pt-3">
        <Button
          small
          kind="quiet"
          icon="palette"
          className="min-w-0 flex-1 justify-start px-1"
          onClick={() => systemChooser.current?.click()}
        >
          <span className="truncate">{t('colorPicker.customColor')}</span>
        </Button>
        <input
          ref={systemChooser}
          type="color"
          tabIndex={-1}
          aria-hidden
          className="sr-only bottom-0"
          value={value.toLowerCase()}
          onChange={(event) => onChange(event.target.value)}
        />
        {!selected && (
          <span
            title={value}
            className={`${SWATCH} ${SIZES.md} ${HIGHLIGHT} mr-1`}
            style={{ backgroundColor: value }}
          />
        )}
      </div>
    </Popup>
  );
}
