/*
 * Offers two ways to edit a "#rrggbb" colour that the parent owns: the platform's own chooser, or
 * a popup with a grid of swatches and a text field. A swatch reports its colour and closes the
 * popup. The text field reports each complete colour as it is typed and leaves the popup open,
 * keeping unfinished text to itself, so the parent never receives half a colour from it.
 */
import { useState, type ComponentProps } from 'react';
import { TextInput } from '../controls/Field';
import { Popup, usePopup } from '../overlays/Popup';
import { useTranslation } from '../text/translation';

/** Nine hues in four shades each, then the greys. */
const colorPalette = [
  ['#ef4444', '#dc2626', '#b91c1c', '#991b1b'],
  ['#f97316', '#ea580c', '#c2410c', '#9a3412'],
  ['#eab308', '#ca8a04', '#a16207', '#854d0e'],
  ['#22c55e', '#16a34a', '#15803d', '#166534'],
  ['#14b8a6', '#0d9488', '#0f766e', '#115e59'],
  ['#3b82f6', '#2563eb', '#1d4ed8', '#1e40af'],
  ['#6366f1', '#4f46e5', '#4338ca', '#3730a3'],
  ['#a855f7', '#9333ea', '#7e22ce', '#6b21a8'],
  ['#ec4899', '#db2777', '#be185d', '#9d174d'],
  ['#000000', '#374151', '#6b7280', '#9ca3af', '#d1d5db', '#f3f4f6', '#ffffff'],
].flat();

/**
 * Demands the hash and exactly six hex digits in either case: `#1a2B3c` passes, `#123` and
 * `#12345g` do not. Without a `g` flag, `test` keeps no position between calls.
 */
const HEX_COLOR = /^#[\da-f]{6}$/i;
const SWATCH = 'rounded-sm border border-ink/25';
/** In a white frame, a colour close to the ground does not look like an empty field. */
const FRAMED = `h-7 flex-none bg-white ${SWATCH}`;

interface ColorInputProps {
  /** "#rrggbb" */
  readonly value: string;
  onChange(color: string): void;
  /** For a `<label htmlFor>`. */
  readonly id?: string;
  /** Sets the width. */
  readonly className?: string;
}

/** A swatch that opens the platform's colour chooser. */
export function NativeColorInput({
  value,
  onChange,
  id,
  className = 'w-full',
  ...rest
}: ColorInputProps & Pick<ComponentProps<'input'>, 'title' | 'onBlur'>) {
  // `rest` is spread first, so the attributes set here win over it. The title doubles as the
  // accessible name, since the input has no text of its own.
  return (
    <input
      {...rest}
      type="color"
      aria-label={rest.title}
      id={id}
      value={value}
      className={`cursor-pointer [&::-webkit-color-swatch]:rounded-[3px] [&::-webkit-color-swatch]:border-0 [&::-webkit-color-swatch-wrapper]:p-[3px] ${FRAMED} ${className}`}
      onChange={(event) => onChange(event.target.value)}
    />
  );
}

/** A swatch that opens a palette inside the page, with a field for any other colour. */
export function ColorPickerInput({ value, onChange, id, className = 'w-full' }: ColorInputProps) {
  const popup = usePopup();
  function choose(color: string) {
    onChange(color);
    popup.close();
  }
  // The popup's content is mounted only while it is open, so unfinished text in the field is
  // dropped on closing and the next opening starts from `value`.
  return (
    <>
      <button
        {...popup.button}
        type="button"
        id={id}
        title="Elegir color"
        className={`p-[3px] ${FRAMED} ${className}`}
      >
        <span className="block size-full rounded-[3px]" style={{ background: value }} />
      </button>
      {popup.open && (
        <Popup {...popup.panel} className="menu grid w-min gap-3 p-3">
          <div className="grid w-max grid-cols-7 gap-1.5">
            {colorPalette.map((color) => (
              <button
                key={color}
                type="button"
                title={color}
                aria-label={color}
                aria-pressed={color === value}
                className={`size-6 ${SWATCH} ring-ink ring-offset-raised transition-transform hover:scale-110 aria-pressed:ring-2 aria-pressed:ring-offset-1`}
                style={{ background: color }}
                onClick={() => choose(color)}
              />
            ))}
          </div>
          <CustomColor value={value} onChange={onChange} />
        </Popup>
      )}
    </>
  );
}

function CustomColor({ value, onChange }: Pick<ColorInputProps, 'value' | 'onChange'>) {
  const { t } = useTranslation();
  // What was typed holds only as long as the value for which it was typed.
  const [typed, setTyped] = useState({ text: value, value });
  // With `value` at `#ef4444`, typing `#12` stores that text along with `#ef4444`, so the field
  // shows `#12`. Once the parent passes another colour, say `#3b82f6`, the stored pair no longer
  // matches and the field shows the new colour, with no effect needed to reset the state.
  const text = typed.value === value ? typed.text : value;
  function edit(next: string) {
    const isColor = HEX_COLOR.test(next);
    // A complete colour is stored with itself as the value, since the parent is about to pass it
    // back. Stored with the old value, the text would reappear if the parent later returned to
    // that value.
    setTyped({ text: next, value: isColor ? next : value });
    if (isColor) onChange(next);
  }
  return (
    <div className="flex items-center gap-2">
      <span className={`size-8 flex-none ${SWATCH}`} style={{ backgroundColor: text }} />
      <TextInput
        aria-label={t('colorPicker.customColor')}
        placeholder="#000000"
        maxLength={7}
        spellCheck={false}
        className="min-h-8 py-1 font-mono text-sm"
        value={text}
        onChange={edit}
      />
    </div>
  );
}
