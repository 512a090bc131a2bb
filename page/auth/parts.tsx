import type { FormEvent, ReactNode } from 'react';
import { flushSync } from 'react-dom';
import { Button } from '#page/ui/Button';
import { Field, TextInput } from '#page/ui/Field';
import type { Glyph } from '#page/ui/glyphs';
import { Notice } from '#page/ui/notices';
import { useTranslation } from '#page/ui/translation';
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
 * The browser checks required fields and addresses before it submits. When something else is wrong with a field,
 * the keyboard goes there.
 */
export function Form(props: { onSubmit(): void; readonly children: ReactNode }) {
  function submit(event: FormEvent<HTMLFormElement>) {
    event.preventDefault();
    flushSync(props.onSubmit);
    event.currentTarget.querySelector<HTMLElement>('[aria-invalid="true"]')?.focus();
  }
  return (
    <form className="grid gap-4" onSubmit={submit}>
      {props.children}
    </form>
  );
}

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
  /** Where no form is submitted. */
  onClick?(): void;
  readonly children: string;
}

/** What went wrong, and the one button that most people came for. */
export function Submit({ form, icon, onClick, children }: SubmitProps) {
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

/** The way to another view, under the form. */
export function Switch(props: { onClick(): void; readonly children: string }) {
  return (
    <div className="mt-6 border-t pt-4 text-center">
      <button type="button" className="link text-sm" onClick={props.onClick}>
        {props.children}
      </button>
    </div>
  );
}
