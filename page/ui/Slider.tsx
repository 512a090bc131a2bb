import { useId } from 'react';

interface SliderProps {
  readonly label: string;
  readonly value: number;
  onChange(value: number): void;
  readonly min: number;
  readonly max: number;
  readonly step?: number;
  /** What stands at its right, where it is not the bare value: `${value} px`. */
  readonly shown?: string;
  readonly disabled?: boolean;
}

/** A number that one sets by eye rather than by its digits. */
export function Slider({ label, value, onChange, shown, ...rest }: SliderProps) {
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
