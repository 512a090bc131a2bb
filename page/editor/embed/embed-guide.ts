import { readWithEmbedded } from '#model/guide/steps/embedded';
import { embeddedGuideStep, insertSteps } from '#model/guide/steps/steps';
import { changeOpenGuide } from '#page/guides/open-guide';
import { isOpen } from '#page/guides/saving';
import { getGuideById } from '#page/guides/store';
import { setError } from '#page/hub/messages';
import { changeHub, currentHub } from '#page/hub/store';
import { currentTranslation } from '#page/ui/text/translation';
import type { Insertion } from '../commands/command';

/** Loads a guide with all that it embeds, and inserts a step that stands for it. */
export async function handleEmbedGuide(
  embeddedId: string,
  { guideId, afterStepId }: Insertion,
): Promise<void> {
  try {
    const loaded = await readWithEmbedded(embeddedId, getGuideById);
    if (!isOpen({ id: guideId })) return;
    const step = embeddedGuideStep(embeddedId);
    changeHub({
      fullyLoadedGuides: new Map([...loaded, ...currentHub().fullyLoadedGuides]),
      scrollToStepId: step.id,
    });
    changeOpenGuide((guide) => insertSteps(guide, afterStepId, [step]));
  } catch (cause) {
    setError(currentTranslation().t('common.errorLoadingData'), cause);
  }
}
