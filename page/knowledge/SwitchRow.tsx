/*
 * Lays out one setting as text beside a switch. It holds no state: the caller owns `checked` and
 * hears of changes through `onChange`.
 */
import { useId } from 'react';
import { ToggleSwitch } from '#page/ui/controls/choices';

interface Props {
  readonly id?: string;
  readonly label: string;
  readonly help: string;
  readonly checked: boolean;
  onChange(checked: boolean): void;
}

/** A switch with its label and a sentence of help. */
export function SwitchRow({ id: givenId, label, help, checked, onChange }: Props) {
  // Hooks must run on every render, so an id is generated even when one is given.
  const generatedId = useId();
  const id = givenId ?? generatedId;
  return (
    <div className="flex items-center justify-between gap-4">
      <div className="min-w-0">
        <label htmlFor={id} className="text-sm font-semibold">
          {label}
        </label>
        <p className="text-xs text-muted">{help}</p>
      </div>
      <ToggleSwitch id={id} checked={checked} onChange={onChange} />
    </div>
  );
}
