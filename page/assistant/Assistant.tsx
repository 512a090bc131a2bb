/*
 * Puts together the floating button, the chat panel and a blocking loader for the time a guide is
 * being created. While the hub's view is loading, the button is only made invisible, because
 * unmounting it would lose the position it was dragged to; the panel and the loader are taken out
 * entirely.
 */
import { useEffect } from 'react';
import { closeAssistantWhenGuideOpens, openAssistant } from '#page/hub/assistant';
import { useHub } from '#page/hub/store';
import { Icon } from '#page/ui/Icon';
import { Loader } from '#page/ui/Loader';
import { Modal } from '#page/ui/overlays/Dialog';
import { useTranslation } from '#page/ui/text/translation';
import { useGuideCreation } from './actions';
import { AIAssistant } from './AIAssistant';
import { DraggableFloatingButton } from './DraggableFloatingButton';

/** The assistant's button and panel. Mounted from sign-in to sign-out, so the button keeps its place. */
export function Assistant() {
  const { t } = useTranslation();
  const isViewLoading = useHub((hub) => hub.view === 'loading');
  const isCreating = useGuideCreation((creation) => creation.isCreating);
  // Passed directly as the effect, so it runs once on mounting, and a function that it returns
  // would be called on unmounting.
  useEffect(closeAssistantWhenGuideOpens, []);
  return (
    <>
      <DraggableFloatingButton
        title={t('aiAssistant.title')}
        className={isViewLoading ? 'invisible' : ''}
        onClick={() => openAssistant()}
      >
        <Icon name="smart_toy" />
      </DraggableFloatingButton>
      {!isViewLoading && <AIAssistant />}
      {isCreating && !isViewLoading && (
        <Modal
          aria-label={t('notifications.creatingGuide')}
          className="grid justify-items-center overflow-visible border-0 bg-transparent p-0 shadow-none"
        >
          <Loader status={t('notifications.creatingGuide')} size="sm" />
        </Modal>
      )}
    </>
  );
}
