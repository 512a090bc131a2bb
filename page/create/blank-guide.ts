import { blankGuide } from '#model/guide/blank-guide';
import { currentAuthor, releaseGuide, showGuide } from '#page/guides/open-guide';
import { listGuide } from '#page/guides/saving';
import { noGuide } from '#page/guides/state';
import { addOrUpdateGuide } from '#page/guides/store';
import { setError } from '#page/hub/messages';
import { changeHub, currentHub } from '#page/hub/store';
import { setView } from '#page/hub/views';
import { currentSession } from '#page/session/session';
import { currentTranslation } from '#page/ui/translation';

/** Makes a guide to be written by hand and opens it. */
export async function handleCreateBlankGuide(): Promise<void> {
  const { user } = currentSession();
  if (!user || !currentHub().isFullyAuthenticated || !(await releaseGuide('ask'))) return;
  changeHub(noGuide);
  setView('loading');
  const { t, lang } = currentTranslation();
  try {
    const { guide } = await addOrUpdateGuide(
      blankGuide({
        userId: user.uid,
        author: currentAuthor(),
        now: new Date(),
        name: t('app.steps.blankGuideName'),
        title: t('app.steps.blankGuideTitle'),
        step: {
          title: t('app.steps.newStepTitle'),
          description: t('app.steps.newStepDescription'),
        },
        language: lang === 'en' ? 'en-GB' : 'es-ES',
      }),
    );
    listGuide(guide);
    showGuide(guide);
  } catch (cause) {
    if (currentHub().view === 'loading') setView('library');
    setError(t('app.error.createGuide'), cause);
  }
}
