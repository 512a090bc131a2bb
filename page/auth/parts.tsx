/*
 * Supplies the building blocks that the sign-in views put together. One form object is handed
 * down: the email field reads and edits its values, and the submit part shows its error and busy
 * state. Submitting runs the callback of the view, and the focus step afterwards relies on the
 * state changes that callback has made synchronously.
 */
import type { FormEvent, ReactNode } from 'react';
import { flushSync } from 'react-dom';
import { Button } from '#page/ui/controls/Button';
import { Field, TextInput } from '#page/ui/controls/Field';
import type { Glyph } from '#page/ui/glyphs';
import { Notice } from '#page/ui/notices';
import { useTranslation } from '#page/ui/text/translation';
import type { AuthForm } from './useAuthForm';

export interface AuthViewProps {
  readonly form: AuthForm;
}

export function Heading({
  title,
  subtitle,
}: {
  readonly title: string;
  readonly subtitle?: string;
}) {
  return (
    <div>
      <h1 className="text-xl font-semibold">{title}</h1>
      {subtitle && <p className="mt-1 text-sm text-muted">{subtitle}</p>}
    </div>
  );
}

/**
 * The browser validates required and email fields before submitting. If our own validation then
 * fails, the first invalid field is focused.
 */
export function Form(props: { onSubmit(): void; readonly children: ReactNode }) {
  function submit(event: FormEvent<HTMLFormElement>) {
    // Without this the browser would send the form itself and load a new page.
    event.preventDefault();
    // React would otherwise render the new state only after this handler, and the query below
    // would miss fields that have just become invalid. State that is set after an await inside
    // onSubmit comes too late for it.
    flushSync(props.onSubmit);
    event.currentTarget.querySelector<HTMLElement>('[aria-invalid="true"]')?.focus();
  }
  return (
    <form className="grid gap-4" onSubmit={submit}>
      {props.children}
    </form>
  );
}

/**
 * Passes only the email to edit, which merges it into the other fields.
 */
export function EmailField({ form }: AuthViewProps) {
  const { t } = useTranslation();
  return (
    <Field label={t('auth.emailLabel')} error={form.problem?.email}>
      <TextInput
        type="email"
        autoComplete="username"
        required
        value={form.fields.email}
        onChange={(email) => form.edit({ email })}
      />
    </Field>
  );
}

interface SubmitProps extends AuthViewProps {
  readonly icon?: Glyph;
  /** For use outside a `<form>`. */
  onClick?(): void;
  /**
   * A plain string, because the label is swapped for the processing text while the form is busy.
   */
  readonly children: string;
}

/** The form's error message and submit button. */
export function Submit({ form, icon, onClick, children }: SubmitProps) {
  // With onClick the button has type "button", so it neither submits a surrounding form nor
  // triggers the browser's validation. Without it, the click goes through the form's submit event.
  const { t } = useTranslation();
  return (
    <>
      {form.error && <Notice tone="danger">{form.error}</Notice>}
      <Button
        type={onClick ? 'button' : 'submit'}
        kind="primary"
        icon={icon}
        className="mt-1"
        busy={form.isBusy}
        onClick={onClick}
      >
        {form.isBusy ? t('auth.processing') : children}
      </Button>
    </>
  );
}

/** A link to another view, below the form. */
export function Switch(props: { onClick(): void; readonly children: string }) {
  return (
    <div className="mt-6 border-t pt-4 text-center">
      <button type="button" className="link text-sm" onClick={props.onClick}>
        {props.children}
      </button>
    </div>
  );
}
