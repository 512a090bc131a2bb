/*
 * Opens the browser's file chooser through a hidden input and hands the chosen file to
 * `handleImageFile`, which checks it and gives it to the step.
 */
import { type ChangeEvent, useRef } from 'react';
import { Button } from '#page/ui/controls/Button';
import { useTranslation } from '#page/ui/text/translation';
import type { StepTarget } from '../commands/command';
import { pausePlayback } from '../read-aloud/playback';
import { handleImageFile } from './actions';

export function UploadButton(target: StepTarget) {
  const { t } = useTranslation();
  const chooser = useRef<HTMLInputElement>(null);
  function handleChange({ currentTarget }: ChangeEvent<HTMLInputElement>) {
    // Without `multiple` the input holds one file at most. An empty list leaves the step as it is.
    const file = currentTarget.files?.[0];
    // The promise can be dropped because `handleImageFile` catches a failed check or read and
    // shows an alert.
    if (file) void handleImageFile(target, file);
    // Otherwise the same file could not be chosen again.
    currentTarget.value = '';
  }
  function handleImageUploadClick() {
    pausePlayback();
    chooser.current?.click();
  }
  return (
    <>
      <Button small icon="upload" onClick={handleImageUploadClick}>
        {t('stepGuide.actions.uploadImage')}
      </Button>
      <input
        ref={chooser}
        hidden
        type="file"
        accept="image/png, image/jpeg"
        onChange={handleChange}
      />
    </>
  );
}
