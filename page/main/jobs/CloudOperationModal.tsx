/*
 * Shows a spinner with a title and a message, and a button that sends the card to the background.
 * The button makes the bell pulse and starts the minimizing, during which the card and its scrim
 * carry animation classes. The component neither starts nor follows the transfer itself: the texts
 * come from the caller.
 */
import { pulseBell } from '#page/hub/jobs/notifications';
import { Button } from '#page/ui/controls/Button';
import { Spinner } from '#page/ui/Loader';
import { Modal } from '#page/ui/overlays/Dialog';
import { useTranslation } from '#page/ui/text/translation';
import { fadingScrim, useMinimize } from './use-minimize';

interface Props {
  readonly title: string;
  readonly message: string;
  /**
   * Handed to useMinimize rather than called by the button, so that the card can play its
   * animation.
   */
  readonly onClose: () => void;
}

/** The card of a guide on its way to or from Drive. Only its button closes it. */
export function CloudOperationModal({ title, message, onClose }: Props) {
  const { t } = useTranslation();
  // While isMinimizing is true the button is disabled, so a second click cannot start the pulse
  // and the animation again.
  const { isMinimizing, minimize } = useMinimize(onClose);
  // Both calls happen in the same click, so the bell draws attention while the card is on its way
  // to it.
  function continueInBackground() {
    pulseBell();
    minimize();
  }
  return (
    <Modal
      aria-label={title}
      scrimClassName={isMinimizing ? `overflow-hidden ${fadingScrim}` : ''}
      className={`grid max-w-sm grid-cols-1 justify-items-center gap-4 p-8 text-center ${isMinimizing ? 'animate-to-bell' : ''}`}
    >
      <Spinner />
      <div role="status" className="w-full">
        <h2 className="text-lg font-semibold">{title}</h2>
        <p className="mt-1 truncate text-muted">{message}</p>
      </div>
      <Button className="mt-2 w-full" disabled={isMinimizing} onClick={continueInBackground}>
        {t('loader.continueInBackground')}
      </Button>
    </Modal>
  );
}
