/** What the views that replace the tabs have in common. */
import type { FormEvent, ReactNode } from 'react';
import { Button } from '#page/ui/controls/Button';
import { Notice } from '#page/ui/notices';
import { useTranslation } from '#page/ui/text/translation';
import { showList, useConsole, useConsoleStore } from './store';

interface HeadingProps {
  readonly title: string;
  readonly subtitle?: string;
}

/** The button that opened the view is gone, so the focus goes to the form's first field, or else to "Back". */
function takeFocus(heading: HTMLElement | null): void {
  (heading?.closest('form')?.querySelector('input') ?? heading?.querySelector('button'))?.focus();
}

export function ViewHeading({ title, subtitle, onBack }: HeadingProps & { onBack(): void }) {
  const { t } = useTranslation();
  return (
    <header ref={takeFocus} className="flex-none">
      <Button small kind="quiet" icon="chevron_left" className="-ml-3" onClick={onBack}>
        {t('common.back')}
      </Button>
      <h2 className="mt-1 text-lg font-semibold wrap-anywhere">{title}</h2>
      {subtitle && <p className="text-sm wrap-anywhere text-muted">{subtitle}</p>}
    </header>
  );
}

export function ErrorLine() {
  const error = useConsole((state) => state.error);
  if (!error) return null;
  return (
    <Notice tone="danger" className="flex-none">
      {error}
    </Notice>
  );
}

interface FormViewProps extends HeadingProps {
  readonly submitLabel: string;
  /** Called only when every field is valid; otherwise the browser points at the first that is not. */
  onSubmit(): void;
  readonly children: ReactNode;
}

export function FormView({ title, subtitle, submitLabel, onSubmit, children }: FormViewProps) {
  const { t } = useTranslation();
  const store = useConsoleStore();
  const isSubmitting = useConsole((state) => state.isSubmitting);

  function submit(event: FormEvent) {
    event.preventDefault();
    onSubmit();
  }
  return (
    <form className="mx-auto grid w-full max-w-[42rem] gap-4" onSubmit={submit}>
      <ViewHeading title={title} subtitle={subtitle} onBack={() => showList(store)} />
      {children}
      <ErrorLine />
      <div className="flex justify-end gap-3">
        <Button onClick={() => showList(store)}>{t('common.cancel')}</Button>
        <Button type="submit" kind="primary" busy={isSubmitting}>
          {submitLabel}
        </Button>
      </div>
    </form>
  );
}
