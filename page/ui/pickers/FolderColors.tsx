/*
 * Shows the folder colours as a row of round swatches, each a label around a visually hidden radio
 * button. It keeps no state: the checked radio, the outline and the tick all follow from the
 * parent's `value`, and a choice only reports the entry's colour. The native radios supply the
 * keyboard handling.
 */
import { useId } from 'react';
import { Icon } from '../Icon';

/** The colours that a folder may have. The default one is not stored. */
const FOLDER_COLORS = [
  { id: 'default', value: undefined, label: 'Por defecto' },
  { id: 'red', value: '#EF4444', label: 'Rojo' },
  { id: 'orange', value: '#F97316', label: 'Naranja' },
  { id: 'amber', value: '#F59E0B', label: 'Ámbar' },
  { id: 'yellow', value: '#EAB308', label: 'Amarillo' },
  { id: 'lime', value: '#84CC16', label: 'Lima' },
  { id: 'green', value: '#22C55E', label: 'Verde' },
  { id: 'teal', value: '#14B8A6', label: 'Turquesa' },
  { id: 'cyan', value: '#06B6D4', label: 'Cian' },
  { id: 'blue', value: '#3B82F6', label: 'Azul' },
  { id: 'indigo', value: '#6366F1', label: 'Índigo' },
  { id: 'purple', value: '#A855F7', label: 'Púrpura' },
  { id: 'pink', value: '#EC4899', label: 'Rosa' },
  { id: 'gray', value: '#6B7280', label: 'Gris' },
  { id: 'black', value: '#1F2937', label: 'Negro' },
] as const;

/** The fill of a folder without a custom colour. */
const defaultFill = '#F59E0B';

interface FolderColorsProps {
  /**
   * Undefined selects the default entry. That one and amber are both drawn in `#F59E0B` but stay
   * distinct, since amber has the string as its value. The comparison is exact, so a colour
   * outside the list, or in lower case, checks nothing.
   */
  readonly value: string | undefined;
  onChange(value: string | undefined): void;
  /** The id of the label element. */
  readonly labelledBy: string;
}

/** A colour picker for folders. */
export function FolderColors({ value, onChange, labelledBy }: FolderColorsProps) {
  // Radios with the same name form one group, in which checking one unchecks the rest. A name per
  // instance keeps two pickers on a page apart.
  const name = useId();
  return (
    <div role="radiogroup" lang="es" aria-labelledby={labelledBy} className="flex flex-wrap gap-3">
      {FOLDER_COLORS.map((color) => (
        <label
          key={color.id}
          title={color.label}
          style={{ background: color.value ?? defaultFill }}
          className="relative grid size-8 place-items-center rounded-full border border-ink/20 text-white outline-offset-2 transition-transform hover:scale-110 has-checked:scale-110 has-checked:outline-2 has-checked:outline-primary has-focus-visible:outline-4"
        >
          <input
            type="radio"
            name={name}
            aria-label={color.label}
            className="sr-only"
            checked={color.value === value}
            onChange={() => onChange(color.value)}
          />
          {color.value === value && <Icon name="check_circle" className="text-[18px]" />}
        </label>
      ))}
    </div>
  );
}
