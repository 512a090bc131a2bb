import { isCancel } from '#model/errors';
import { setError } from '#page/hub/messages';
import { databaseFailure } from '#page/outside/cloud/client';
import { currentTranslation } from '#page/ui/text/translation';

/** Shows every rejection that no code handles, so that no failure stays silent. A cancel is no failure. */
export function showUnhandledRejections(): void {
  window.addEventListener('unhandledrejection', (event) => {
    if (isCancel(event.reason)) event.preventDefault();
    else setError(currentTranslation().t('app.error.unknown'), event.reason);
  });
}

/** Only a restart helps then, and no later save says so. */
export function reportDatabaseFailure(): void {
  void databaseFailure.then(() => setError(currentTranslation().t('app.error.cloudFailed')));
}
