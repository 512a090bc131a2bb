/** Whether the slides of a video or GIF show subtitles and step numbers. */
import { useTranslation } from '#page/ui/text/translation';
import { LabelledSwitch } from './fields';
import { storedStepNumbers, storedSubtitles, useStoredChoice } from './stored-choices';

/**
 * Kept apart from the component so that a dialog can read the values for its export while the
 * switches change them. Both choices go through `useStoredChoice`.
 */
export function useSlideSwitches() {
  const [includeSubtitles, setIncludeSubtitles] = useStoredChoice(storedSubtitles);
  const [includeStepNumbers, setIncludeStepNumbers] = useStoredChoice(storedStepNumbers);
  // The keys match the fields of the same names in `GifOptions`.
  const values = { includeSubtitles, includeStepNumbers };
  return { values, setIncludeSubtitles, setIncludeStepNumbers };
}

/**
 * Takes the hook's result as its props, so a dialog can spread it; everything besides `values` is
 * a setter.
 */
export function SlideSwitches({ values, ...setters }: ReturnType<typeof useSlideSwitches>) {
  const { t } = useTranslation();
  return (
    <div className="grid grid-cols-2 gap-6">
      <LabelledSwitch
        label={t('videoExport.includeSubtitles')}
        value={values.includeSubtitles}
        onChange={setters.setIncludeSubtitles}
      />
      <LabelledSwitch
        label={t('videoExport.includeStepNumbers')}
        value={values.includeStepNumbers}
        onChange={setters.setIncludeStepNumbers}
      />
    </div>
  );
}
