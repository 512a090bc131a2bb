import type { ReactNode } from 'react';
import { desktop } from '#page/outside/desktop';
import { Button } from '#page/ui/controls/Button';
import { CopyButton } from '#page/ui/controls/CopyButton';
import { Field, TextInput } from '#page/ui/controls/Field';
import { Icon } from '#page/ui/Icon';
import { Spinner } from '#page/ui/Loader';
import { Notice } from '#page/ui/notices';
import { useTranslation } from '#page/ui/text/translation';
import type { PublishState, Target } from './publication';

const COPIED_MS = 2500;

interface PublishStatusProps {
  readonly target: Target;
  readonly state: PublishState;
  /** Shown below the success message. */
  readonly children?: ReactNode;
}

/** The progress or the outcome of a publication. */
export function PublishStatus({ target, state, children }: PublishStatusProps) {
  const { t } = useTranslation();
  switch (state.status) {
    case 'idle':
      return null;
    case 'success':
      return (
        <div className="grid grid-cols-1 gap-4">
          <div role="status" className="grid justify-items-center gap-2 text-center">
            <Icon name="check_circle" className="text-[48px] text-success" />
            <h3 className="text-lg font-semibold">{t(`${target}.publish.successTitle`)}</h3>
            <p className="text-muted">{t(`${target}.publish.successMessage`)}</p>
          </div>
          {state.shortfall && <Notice tone="warning">{state.shortfall}</Notice>}
          {children}
        </div>
      );
    case 'error':
      return (
        <Notice tone="danger">
          <h3 className="font-semibold">{t(`${target}.publish.errorTitle`)}</h3>
          <p className="whitespace-pre-line select-text">{state.message}</p>
        </Notice>
      );
    default:
      return (
        <div role="status" className="grid justify-items-center gap-4 py-8 text-muted">
          <Spinner />
          {state.message}
        </div>
      );
  }
}

interface LinkProps {
  readonly url: string;
  readonly label: string;
}

export function OpenLinkButton({ url, label }: LinkProps) {
  return (
    <Button kind="primary" icon="open_in_new" onClick={() => desktop.openExternal(url)}>
      {label}
    </Button>
  );
}

export function LinkField({ url, label }: LinkProps) {
  return (
    <Field label={label}>
      <div className="flex gap-2">
        <TextInput readOnly value={url} onChange={() => undefined} />
        <CopyButton text={url} confirmationMs={COPIED_MS} />
      </div>
    </Field>
  );
}
