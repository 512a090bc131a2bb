/*
 * Listens for close requests from the desktop side and shows a confirmation, which closes the
 * window on yes and only hides itself on no.
 */
import { useEffect, useState } from 'react';
import { desktop } from '#page/outside/desktop';
import { Button } from '#page/ui/Button';
import { useTranslation } from '#page/ui/translation';

/** Asks before the window closes, whoever wanted it closed. */
export function CloseQuestion() {
  const { t } = useTranslation();
  const [asked, setAsked] = useState(false);
  // Subscribes on mount, and hands React the returned value as the cleanup.
  useEffect(() => desktop.onWindowCloseRequest(() => setAsked(true)), []);
  // Rendering nothing does not unmount the component, so it goes on listening and asks again after
  // a no. The hooks must stay above this return.
  if (!asked) return null;
  return (
    <div className="scrim z-confirm">
      <div
        role="alertdialog"
        aria-labelledby="close-title"
        aria-describedby="close-message"
        className="dialog max-w-[400px] text-center"
      >
        <h2 id="close-title" className="text-xl font-semibold">
          {t('modals.confirmClose.title')}
        </h2>
        <p id="close-message" className="mt-2 text-muted">
          {t('modals.confirmClose.message')}
        </p>
        <div className="mt-6 flex justify-center gap-3">
          <Button onClick={() => setAsked(false)}>{t('common.no')}</Button>
          <Button kind="primary" onClick={() => desktop.forceWindowClose()}>
            {t('common.yes')}
          </Button>
        </div>
      </div>
    </div>
  );
}
