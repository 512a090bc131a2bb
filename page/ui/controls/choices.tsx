import type { ReactNode } from 'react';
import type { Glyph } from '../glyphs';
import { Icon } from '../Icon';

interface CheckboxProps {
  readonly checked: boolean;
  onChange(checked: boolean): void;
  readonly disabled?: boolean;
  /** Marks a required checkbox as invalid. Show the reason next to it. */
  readonly invalid?: boolean;
  readonly className?: string;
  readonly children: ReactNode;
}

/** A labelled checkbox, for forms and multiple selection. */
export function Checkbox(props: CheckboxProps) {
  const { checked, onChange, disabled, invalid, className = '', children } = props;
  return (
    <label className={`flex items-center gap-2 text-sm ${className}`}>
      <input
        type="checkbox"
        checked={checked}
        disabled={disabled}
        aria-invalid={invalid}
        onChange={(event) => onChange(event.target.checked)}
      />
      {children}
    </label>
  );
}

interface ToggleSwitchProps {
  readonly checked: boolean;
  /** Called with the new state. */
  onChange(checked: boolean): void;
  readonly id?: string;
  readonly disabled?: boolean;
  /** The accessible name, if there is no `<label htmlFor>`. */
  readonly title?: string;
}

/** An on/off switch for settings that apply immediately. */
export function ToggleSwitch({ checked, onChange, id, disabled, title }: ToggleSwitchProps) {
  return (
    <button
      type="button"
      role="switch"
      className="switch"
      id={id}
      title={title}
      aria-label={title}
      aria-checked={checked}
      disabled={disabled}
      onClick={() => onChange(!checked)}
    />
  );
}

interface Choice<Value extends string> {
  readonly value: Value;
  readonly label: string;
  /** Shown instead of the label, which becomes the tooltip. */
  readonly icon?: Glyph;
}

interface SegmentProps<Value extends string> {
  /** The group's accessible name. */
  readonly label: string;
  readonly choices: readonly Choice<Value>[];
  readonly value: Value;
  onChange(value: Value): void;
  /** Shows each label beside its icon. */
  readonly showsLabels?: boolean;
  /** Makes the choices radio items: a menu may hold no plain buttons. */
  readonly inMenu?: boolean;
}

/** A segmented control for two to four mutually exclusive views or modes. */
export function Segment<Value extends string>({
  label,
  choices,
  value,
  onChange,
  showsLabels,
  inMenu,
}: SegmentProps<Value>) {
  return (
    <div className="segment" role="group" aria-label={label}>
      {choices.map((choice) => (
        <button
          key={choice.value}
          type="button"
          className={`btn btn-sm ${choice.icon && !showsLabels ? 'btn-icon' : 'btn-quiet'}`}
          {...(inMenu
            ? { role: 'menuitemradio', 'aria-checked': choice.value === value }
            : { 'aria-pressed': choice.value === value })}
          title={choice.icon && choice.label}
          aria-label={choice.label}
          onClick={() => onChange(choice.value)}
        >
          {choice.icon && <Icon name={choice.icon} />}
          {(showsLabels || !choice.icon) && choice.label}
        </button>
      ))}
    </div>
  );
}
