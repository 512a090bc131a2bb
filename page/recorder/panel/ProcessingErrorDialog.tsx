/*
 * Asks the user what to do with a finished recording that could not be stored: download the video,
 * make the guide without it, or discard everything. The panel supplies the delivery, whose own
 * store tells whether it has failed and whether it is sending. The first two choices go to the
 * delivery, the last to the panel.
 */
import type { ComponentProps } from 'react';
import { useStore } from 'zustand';
import { Button } from '#page/ui/controls/Button';
import { Icon } from '#page/ui/Icon';
import { useTranslation } from '#page/ui/text/translation';
import { usePanel } from './context';
import type { Delivery } from './delivery';
import { PanelDialog } from './PanelDialog';

/** Offers the ways out while the disk has no room for the finished recording. */
export function ProcessingErrorDialog() {
  const { delivery } = usePanel();
  // The choices are a component of their own because they read the delivery's store with a hook,
  // which needs a delivery and must not be called conditionally.
  return delivery && <Choices delivery={delivery} />;
}

function Choices({ delivery }: { readonly delivery: Delivery }) {
  const { t } = useTranslation();
  const panel = usePanel();
  const { failed, isSending, error } = useStore(delivery.view);
  // Nothing shows until the delivery reports a failure, and the dialog goes away once that is
  // cleared.
  if (!failed) return null;
  // Passes no onClose, so Escape does nothing and the user has to pick one of the ways out. An
  // error takes the place of the explanation. The download needs the file, so it is off without
  // one.
  return (
    <PanelDialog
      title={
        <>
          <Icon name="error" className="text-[18px] text-danger" />
          {t('recorder.processingErrorTitle')}
        </>
      }
    >
      {error ? (
        <p role="alert" className="text-xs wrap-anywhere text-danger">
          {error}
        </p>
      ) : (
        <p className="-mt-1 text-xs text-muted">{t('recorder.diskFullChoices')}</p>
      )}
      <Choice
        icon="download"
        label={t('recorder.downloadVideo')}
        hint={t('recorder.downloadVideoDesc')}
        disabled={!failed.file}
        onClick={() => void delivery.handleDownloadVideo()}
      />
      <Choice
        icon="photo_library"
        label={t('recorder.createGuideNoVideo')}
        hint={t('recorder.createGuideNoVideoDesc')}
        busy={isSending}
        onClick={() => void delivery.handleCreateGuideWithoutVideo()}
      />
      <button
        type="button"
        className="link justify-self-end text-xs"
        onClick={() => void panel.discard()}
      >
        {t('recorder.discardAndClose')}
      </button>
    </PanelDialog>
  );
}

interface ChoiceProps extends ComponentProps<typeof Button> {
  readonly label: string;
  readonly hint: string;
}

/**
 * Label and hint become the button's content, and the remaining props, such as icon, busy and
 * onClick, go on to the button unchanged.
 */
function Choice({ label, hint, ...rest }: ChoiceProps) {
  return (
    <Button {...rest} className="h-auto justify-start px-2 py-1 text-left whitespace-normal">
      <span className="grid">
        {label}
        <span className="text-xs font-normal text-muted">{hint}</span>
      </span>
    </Button>
  );
}
