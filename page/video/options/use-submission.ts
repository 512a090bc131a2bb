import { useEffect, useEffectEvent, useState } from 'react';
import { setError } from '#page/hub/messages';
import { useTranslation } from '#page/ui/text/translation';

/**
 * Closes a video dialog and starts its job once the background has been drawn, unless the dialog was closed
 * meanwhile.
 */
export function useSubmission<Options>(
  startJob: (options: Options) => Promise<void>,
  onClose: () => void,
) {
  const { t } = useTranslation();
  const [submitted, submit] = useState<Promise<Options>>();
  const start = useEffectEvent((options: Options) => {
    onClose();
    void startJob(options);
  });
  const fail = useEffectEvent((cause: unknown) => {
    onClose();
    setError(t('app.error.exportFailed'), cause);
  });
  useEffect(() => {
    let isOpen = true;
    submitted?.then(
      (options) => isOpen && start(options),
      (cause: unknown) => isOpen && fail(cause),
    );
    return () => {
      isOpen = false;
    };
  }, [submitted]);
  return { isGenerating: submitted !== undefined, submit };
}
