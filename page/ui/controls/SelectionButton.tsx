import type { ComponentProps } from 'react';
import { Icon } from '../Icon';
import { Button } from './Button';

interface SelectionButtonProps extends ComponentProps<typeof Button> {
  /** Such as "Actions (2)". */
  readonly label: string;
  readonly count: number;
}

/** Opens the menu that acts on selected items, and shows their number in a badge. */
export function SelectionButton({ label, count, ...rest }: SelectionButtonProps) {
  return (
    <Button {...rest} small>
      <span className="sr-only">{label}</span>
      <span aria-hidden className="badge bg-primary text-on-primary">
        {count}
      </span>
      <span aria-hidden className="max-lg:hidden @max-lg:hidden">
        {label.replace(/\s*\(\d+\)\s*/, '')}
      </span>
      <Icon name="expand_more" />
    </Button>
  );
}
