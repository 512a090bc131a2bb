/*
 * Shows a label and the current value above a range input. The caller owns the value; dragging
 * only reports a number, and the thumb follows once the new value is passed in.
 */
import { useId } from 'react';

interface SliderProps {
  readonly label: string;
  readonly value: number;
  onChange(value: number): void;
  readonly min: number;
  readonly max: number;
  /**
   * Without it the browser moves in whole steps of 1, so a fractional range needs its own.
   */
  readonly step?: number;
  /** The formatted value to display, e.g. `${value} px`. */
  readonly shown?: string;
  readonly disabled?: boolean;
}

/** A labelled range input. */
export function Slider({ label, value, onChange, shown, ...rest }: SliderProps) {
  // Differs for each slider, so that the label names its own input.
  const id = useId();
  return (
    <div className="field gap-1">
      <div className="flex justify-between gap-4">
        <label htmlFor={id}>{label}</label>
        <output htmlFor={id} className="font-normal text-muted tabular-nums">
          {shown ?? value}
        </output>
      </div>
      <input
        {...rest}
        id={id}
        type="range"
        aria-valuetext={shown}
        value={value}
        onChange={(event) => onChange(event.target.valueAsNumber)}
      />
    </div>
  );
}
