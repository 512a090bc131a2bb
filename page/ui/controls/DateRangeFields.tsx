/*
 * Renders two date inputs for one range. An edit hands the caller a copy of the whole range in
 * which just the edited side is replaced.
 */
import type { DayRange } from '#model/local-days';
import { Field, TextInput } from './Field';

interface Props {
  readonly labels: readonly [start: string, end: string];
  readonly range: DayRange;
  onChange(range: DayRange): void;
}

/** Without a maximum, the year field takes six digits. */
const LAST_DAY = '9999-12-31';

export function DateRangeFields({ labels, range, onChange }: Props) {
  // The order must match `labels`: index 0 is the start, index 1 the end.
  return (['startDate', 'endDate'] as const).map((side, index) => (
    <Field key={side} label={labels[index]}>
      <TextInput
        type="date"
        className="h-10"
        max={LAST_DAY}
        value={range[side]}
        onChange={(day) => onChange({ ...range, [side]: day })}
      />
    </Field>
  ));
}
