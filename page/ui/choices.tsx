import type { ReactNode } from 'react';
import type { Glyph } from './glyphs';
import { Icon } from './Icon';

interface TickProps {
  readonly checked: boolean;
  onChange(checked: boolean): void;
  readonly disabled?: boolean;
  /** It has to be ticked first; a line beside it says why. */
  readonly invalid?: boolean;
  readonly className?: string;
  readonly children: ReactNode;
}

/** A box to tick, with its words: part of a form, or one of several that may hold together. */
export function Checkbox(props: TickProps) {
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
  /** Called with the other state; the owner keeps the value. */
  onChange(checked: boolean): void;
  readonly id?: string;
  readonly disabled?: boolean;
  /** Its name, where no `<label htmlFor>` gives one. */
  readonly title?: string;
}

/** Turns something on or off at once. */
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
  /** Shows this in place of the label, which becomes the tooltip. */
  readonly icon?: Glyph;
}

interface SegmentProps<Value extends string> {
  /** What is being chosen, for screen readers. */
  readonly label: string;
  readonly choices: readonly Choice<Value>[];
  readonly value: Value;
  onChange(value: Value): void;
}

/** Two to four views or modes side by side, of which one holds. */
export function Segment<Value extends string>({
  label,
  choices,
  value,
  onChange,
}: SegmentProps<Value>) {
  return (
    <div className="segment" role="group" aria-label={label}>
      {choices.map((choice) => (
        <button
          key={choice.value}
          type="button"
          className={`btn btn-sm ${choice.icon ? 'btn-icon' : 'btn-quiet'}`}
          aria-pressed={choice.value === value}
          title={choice.icon && choice.label}
          aria-label={choice.label}
          onClick={() => onChange(choice.value)}
        >
          {choice.icon ? <Icon name={choice.icon} /> : choice.label}
        </button>
      ))}
    </div>
  );
}
