/*
 * Asks for the link of a video and hands it to `handleAddYoutubeVideo` together with the guide and
 * the step. The dialog closes itself only when that succeeds; a failure keeps it open, with the
 * link still in the field and the reason beside it. `isLoading` ties this together: it locks the
 * controls during the attempt, and its end brings the focus back to the field.
 */
import { useEffect, useRef, useState } from 'react';
import { messageOf } from '#model/errors';
import { Button, IconButton } from '#page/ui/controls/Button';
import { Field, TextInput } from '#page/ui/controls/Field';
import { type CloseRequest, Dialog } from '#page/ui/overlays/Dialog';
import { YoutubeIcon } from '#page/ui/pictures';
import { useTranslation } from '#page/ui/text/translation';
import type { StepTarget } from '../commands/command';
import { handleAddYoutubeVideo } from './youtube-step';

interface YoutubeVideoModalProps extends Pick<StepTarget, 'guideId' | 'step'> {
  onClose(): void;
}

/** Takes the link of a video for a step. */
export function YoutubeVideoModal({ onClose, ...target }: YoutubeVideoModalProps) {
  const { t } = useTranslation();
  const [url, setUrl] = useState('');
  const [isLoading, setLoading] = useState(false);
  const [error, setError] = useState('');
  const field = useRef<HTMLInputElement>(null);
  // The field lost the focus when it was disabled.
  useEffect(() => {
    // Also runs when the dialog first appears, so the user can type or paste at once.
    if (!isLoading) field.current?.focus();
  }, [isLoading]);

  async function add() {
    // Clears the reason of the last attempt, which would otherwise stand there during the new one.
    setError('');
    setLoading(true);
    try {
      await handleAddYoutubeVideo(url, target);
      onClose();
    } catch (cause) {
      setError(messageOf(cause) || t('youtube.addVideo.invalidUrl'));
    } finally {
      // Runs after a failure too; without it, the field would stay disabled and the link could not
      // be corrected.
      setLoading(false);
    }
  }
  async function paste() {
    try {
      // Replaces the whole text of the field. If the browser denies access to the clipboard, the
      // text stays as it was.
      setUrl(await navigator.clipboard.readText());
      field.current?.focus();
    } catch (cause) {
      console.error('Failed to read clipboard:', cause);
    }
  }
  function handleClose(by: CloseRequest) {
    if (!isLoading || by === 'backdrop') onClose();
  }
  return (
    <Dialog
      icon={<YoutubeIcon className="text-danger" title="" />}
      title={t('youtube.addVideo.title')}
      onClose={handleClose}
      onSubmit={() => void add()}
      actions={
        <>
          <Button disabled={isLoading} onClick={onClose}>
            {t('common.cancel')}
          </Button>
          <Button kind="primary" type="submit" busy={isLoading} disabled={!url}>
            {t('youtube.addVideo.submit')}
          </Button>
        </>
      }
    >
      <Field label={t('youtube.addVideo.label')} error={error}>
        <div className="flex gap-2">
          <TextInput
            ref={field}
            type="url"
            required
            disabled={isLoading}
            placeholder={t('youtube.addVideo.placeholder')}
            value={url}
            onChange={setUrl}
          />
          <IconButton
            icon="content_paste"
            title={t('common.paste')}
            disabled={isLoading}
            onClick={() => void paste()}
          />
        </div>
      </Field>
    </Dialog>
  );
}
