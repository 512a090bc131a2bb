/*
 * Two building blocks for the design form: a choice of alignment and a labelled switch. Both hand
 * their props on to a general control and keep no value of their own, so the caller owns the
 * state.
 */
import { useId, type ComponentProps, type ReactNode } from 'react';
import type { Alignment } from '#model/account/layout';
import { Segment, ToggleSwitch } from '#page/ui/controls/choices';
import { useTranslation } from '#page/ui/text/translation';

const ALIGNMENTS = ['left', 'center', 'right'] as const;

/** Stretches the `Segment` inside it to equal buttons over the full width. */
export const WIDE_SEGMENT = '[&>.segment]:flex [&>.segment>*]:flex-1';

interface AlignmentControlProps {
  readonly label: string;
  readonly value: Alignment;
  onChange(value: Alignment): void;
}

/**
 * `label` is used twice: as the visible text and, through the spread, as a prop of `Segment`.
 */
export function AlignmentControl(props: AlignmentControlProps) {
  const { t } = useTranslation();
  const choices = ALIGNMENTS.map((value) => ({
    value,
    label: t(`settings.layout.alignment.${value}`),
  }));
  return (
    <div className={`field ${WIDE_SEGMENT}`}>
      {props.label}
      <Segment {...props} choices={choices} />
    </div>
  );
}

export function SwitchRow({
  children,
  ...props
}: ComponentProps<typeof ToggleSwitch> & { readonly children: ReactNode }) {
  // Ties the label to its own switch, however many rows are on the screen. It is set after the
  // spread, so an `id` from the caller cannot break that link.
  const id = useId();
  return (
    <div className="flex items-center justify-between gap-4 text-sm">
      <label htmlFor={id}>{children}</label>
      <ToggleSwitch {...props} id={id} />
    </div>
  );
}
