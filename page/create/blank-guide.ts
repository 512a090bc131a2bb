/*
 * Builds a guide from translated starter texts in the currently selected language and active
 * folder, stores and opens it, then points the image options at its first step. Without a
 * signed-in, fully authenticated user it does nothing.
 */
import { blankGuide } from '#model/guide/blank-guide';
import { currentAuthor, openNewGuide } from '#page/guides/open-guide';
import { isOpen } from '#page/guides/saving';
import { activeFolderId } from '#page/hub/new-guide-defaults';
import { changeHub, currentHub } from '#page/hub/store';
import { currentSession } from '#page/session/session';
import { logUsage } from '#page/session/usage';
import { currentTranslation } from '#page/ui/text/translation';

/** Creates a guide to be written by hand, and opens it. */
export async function handleCreateBlankGuide(): Promise<void> {
  const { user } = currentSession();
  if (!user || !currentHub().isFullyAuthenticated) return;
  const { t } = currentTranslation();
  const guide = blankGuide({
    userId: user.uid,
    author: currentAuthor(),
    now: new Date(),
    name: t('app.steps.blankGuideName'),
    title: t('app.steps.blankGuideTitle'),
    step: { title: t('app.steps.newStepTitle'), description: t('app.steps.newStepDescription') },
    language: currentHub().selectedLanguage,
    folderId: activeFolderId(),
  });
  // A guide that could not be opened is neither logged nor given image options.
  if (!(await openNewGuide(guide))) return;
  logUsage('guide_created', guide);
  // The user may have moved to another guide during the await, and the step id would mean nothing
  // there.
  if (isOpen(guide)) changeHub({ imageOptionsStepId: guide.steps[0]?.id });
}
