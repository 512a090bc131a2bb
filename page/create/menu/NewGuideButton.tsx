import { useEffect } from 'react';
import { createPortal } from 'react-dom';
import { advanceTutorial, useTutorial } from '#page/hub/tutorial';
import { Button } from '#page/ui/controls/Button';
import { Popup, usePopup } from '#page/ui/overlays/Popup';
import { useTranslation } from '#page/ui/text/translation';
import { tutorialTargets } from '#page/ui/tutorial-targets';
import { newGuideEntries } from './entries';
import { NewGuideMenu } from './NewGuideMenu';

/** The header's "New" button with its menu. */
export function NewGuideButton() {
  const { t } = useTranslation();
  const popup = usePopup();
  const isAwaited = useTutorial(({ step }) => step === 'CREATE_NEW_GUIDE');
  useEffect(() => {
    if (isAwaited && popup.open) advanceTutorial('RECORD_SCREEN');
  }, [isAwaited, popup.open]);
  return (
    <>
      <Button
        {...popup.button}
        id={tutorialTargets.newGuide}
        kind="primary"
        icon="add"
        className="[anchor-name:--new-guide] aria-expanded:brightness-90"
      >
        {t('app.header.new')}
      </Button>
      {popup.open && (
        <>
          {/* Inside the header, the backdrop would stay below the library's pinned toolbar. */}
          {createPortal(
            <div className="scrim top-[calc(anchor(--new-guide_bottom)+12px)] z-dialog bg-black/30" />,
            document.body,
          )}
          <Popup
            {...popup.panel}
            aria-label={t('creator.title')}
            className="menu flex max-h-[80vh] w-[680px] overflow-hidden p-0"
          >
            <NewGuideMenu entries={newGuideEntries} onClose={popup.close} />
          </Popup>
        </>
      )}
    </>
  );
}
