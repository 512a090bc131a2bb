/*
 * Shows a labelled drop-down of categories in the order given, and reports the id that the user
 * picks.
 */
import type { KbCategory } from '#model/knowledge/records';
import { Field, Select } from '#page/ui/controls/Field';

interface Props {
  readonly label: string;
  /** The first entry, which stands for `null`. Without it a category must be chosen. */
  readonly noneLabel?: string;
  readonly categories: readonly KbCategory[];
  readonly value: string | null;
  onChange(id: string | null): void;
  readonly className?: string;
}

export function CategorySelect({
  label,
  noneLabel,
  categories,
  value,
  onChange,
  className,
}: Props) {
  // `null` and the first entry share one option value, which `||` turns back into `null` on the
  // way out.
  return (
    <Field label={label} className={className}>
      <Select value={value ?? ''} onChange={(id) => onChange(id || null)}>
        {noneLabel && <option value="">{noneLabel}</option>}
        {categories.map(({ id, name }) => (
          <option key={id} value={id}>
            {name}
          </option>
        ))}
      </Select>
    </Field>
  );
}
