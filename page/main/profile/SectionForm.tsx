/*
 * Wraps a section's fields in a form that runs the caller's `onSubmit` and shows how it ended. A
 * normal return shows the success text, and a throw shows the text that `failureText` finds for
 * it. The fields' values belong to the caller, so a failure leaves them as they are.
 */
import { useState, type FormEvent, type ReactNode } from 'react';
import { Button } from '#page/ui/controls/Button';
import { Notice } from '#page/ui/notices';
import { useTranslation } from '#page/ui/text/translation';
import { failureText } from './rules';

interface SectionFormProps {
  /**
   * Also names the form for assistive technology.
   */
  readonly title: string;
  readonly submitLabel: string;
  readonly successText: string;
  /** What it throws is shown under the fields. */
  onSubmit(): Promise<void>;
  readonly children: ReactNode;
}

interface Outcome {
  readonly tone: 'success' | 'danger';
  readonly text: string;
}

/** A section of the profile dialog: its fields, the outcome of the last submit, and its button. */
export function SectionForm(props: SectionFormProps) {
  const { t } = useTranslation();
  const [isBusy, setBusy] = useState(false);
  const [outcome, setOutcome] = useState<Outcome>();

  async function submit(event: FormEvent) {
    // Keeps the browser from sending the form itself, which would load a page.
    event.preventDefault();
    setOutcome(undefined);
    setBusy(true);
    try {
      await props.onSubmit();
      setOutcome({ tone: 'success', text: props.successText });
    } catch (error) {
      setOutcome({ tone: 'danger', text: failureText(error, t) });
    }
    // Reached after success and failure alike, since the catch does not throw again.
    setBusy(false);
  }
  return (
    <form aria-label={props.title} className="grid gap-4" onSubmit={(event) => void submit(event)}>
      <h3 className="text-lg font-semibold">{props.title}</h3>
      {props.children}
      {outcome && <Notice tone={outcome.tone}>{outcome.text}</Notice>}
      <Button type="submit" kind="primary" className="justify-self-end" busy={isBusy}>
        {props.submitLabel}
      </Button>
    </form>
  );
}
