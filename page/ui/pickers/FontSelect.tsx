import { useId } from 'react';
import { Icon } from '../Icon';
import { Menu, MenuItem } from '../overlays/Menu';

interface FontSelectProps {
  /** Shown above the control. */
  readonly label: string;
  /** It need not be one of `fonts`. */
  readonly value: string;
  onChange(font: string): void;
  readonly fonts: readonly string[];
  /** "solid-dark" is dark in either theme. */
  readonly variant?: 'default' | 'solid-dark';
  /** Further classes for the open list, such as its background. */
  readonly dropdownClassName?: string;
  /** The class that limits the height of the open list. */
  readonly maxHeight?: string;
}

/** A drop-down list of font families, each written in its own font. */
export function FontSelect({
  label,
  value,
  onChange,
  fonts,
  variant = 'default',
  dropdownClassName = '',
  maxHeight = 'max-h-80',
}: FontSelectProps) {
  const id = useId();
  return (
    <div className={`field ${variant === 'solid-dark' ? 'dark' : ''}`}>
      <span id={`${id}-label`}>{label}</span>
      <Menu
        className={`w-[anchor-size(width)] min-w-0 ${maxHeight} ${dropdownClassName}`}
        button={(props) => (
          <button
            {...props}
            type="button"
            id={id}
            aria-labelledby={`${id}-label ${id}`}
            className="input flex min-w-0 items-center justify-between gap-2 pr-2"
          >
            <FontName font={value} />
            <Icon name="expand_more" className="text-[20px] text-muted" />
          </button>
        )}
      >
        {fonts.map((font) => (
          <MenuItem key={font} checked={font === value} onSelect={() => onChange(font)}>
            <FontName font={font} />
          </MenuItem>
        ))}
      </Menu>
    </div>
  );
}

function FontName({ font }: { readonly font: string }) {
  return (
    <span className="truncate" style={{ fontFamily: `${JSON.stringify(font)}, sans-serif` }}>
      {font}
    </span>
  );
}
