import type { ReactNode } from 'react';
import { Button } from '#page/ui/controls/Button';
import type { Glyph } from '#page/ui/glyphs';
import { Icon } from '#page/ui/Icon';
import { Dialog } from '#page/ui/overlays/Dialog';
import { useTranslation } from '#page/ui/text/translation';
import type { PublishState, Target } from './publication';
import { OpenLinkButton, PublishStatus } from './PublishStatus';

interface PublishDialogProps {
  readonly target: Exclude<Target, 'youtube'>;
  readonly icon: Glyph;
  readonly state: PublishState;
  /** The label of the button that opens what was published. */
  readonly viewLabel: string;
  /** Shown below the success message. */
  readonly result?: ReactNode;
  /** Undefined disables the form's publish button. */
  readonly onPublish?: () => void;
  onClose(): void;
  /** The form, if the target has one. */
  readonly children?: ReactNode;
}

/** The frame of the publish dialogs. Only its buttons close it, and closing cancels nothing. */
export function PublishDialog(props: PublishDialogProps) {
  const { target, icon, state, viewLabel, result, onPublish, onClose, children } = props;
  const { t } = useTranslation();
  const isIdle = state.status === 'idle';
  const hasEnded = state.status === 'success' || state.status === 'error';
  return (
    <Dialog
      className="max-w-lg"
      icon={<Icon name={icon} className="text-muted" />}
      title={t(`${target}.publish.title`)}
      onClose={(by) => by === 'button' && onClose()}
      actions={
        <>
          {(isIdle || hasEnded) && (
            <Button onClick={onClose}>{t(isIdle ? 'common.cancel' : 'common.close')}</Button>
          )}
          {isIdle && (
            <Button kind="primary" disabled={!onPublish} onClick={onPublish}>
              {t(`${target}.publish.submit`)}
            </Button>
          )}
          {state.status === 'success' && state.url && (
            <OpenLinkButton url={state.url} label={viewLabel} />
          )}
        </>
      }
    >
      {isIdle && children}
      <PublishStatus target={target} state={state}>
        {result}
      </PublishStatus>
    </Dialog>
  );
}
