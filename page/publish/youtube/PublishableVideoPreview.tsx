/*
 * Adds a panel to the video preview from which the video can be uploaded to YouTube. The panel
 * follows the publication's state: idle shows the form, and any other state shows the status in
 * its place. The field values are kept here rather than in the form, because the upload, the
 * publication's title and the confirm button need them too.
 */
import { type ReactNode, useState } from 'react';
import { useYouTubeAccount } from '#page/session/youtube-account';
import { Button } from '#page/ui/controls/Button';
import { useTranslation } from '#page/ui/text/translation';
import type { VideoPreviewState } from '#page/video/video-job';
import { type PreviewPanel, VideoPreviewModal } from '#page/video/VideoPreviewModal';
import { usePublication } from '../publication';
import { LinkField, OpenLinkButton, PublishStatus } from '../PublishStatus';
import { initialFields, publishToYoutube } from './upload';
import { YoutubeForm } from './YoutubeForm';

interface PublishableVideoPreviewProps extends VideoPreviewState {
  onClose(): void;
  readonly children?: ReactNode;
}

/** The preview of a finished video, with the upload to YouTube if an account is connected. */
export function PublishableVideoPreview(props: PublishableVideoPreviewProps) {
  const { t } = useTranslation();
  const isConnected = useYouTubeAccount((account) => account.isConnected);
  // The initial value counts only on the first render, so an account connected later does not open
  // the panel by itself.
  const [isShown, setShown] = useState(props.youtubeAutoOpen && isConnected);
  const [fields, setFields] = useState(() => initialFields(props.guide));
  const { state, publish, reset } = usePublication('youtube', fields.title);

  // Starts afresh each time: the fields come from the guide again, and an earlier success or error
  // is cleared before the panel appears.
  function show() {
    setFields(initialFields(props.guide));
    reset();
    setShown(true);
  }
  const hide = () => setShown(false);

  function handleYoutubePublish() {
    void publish('youtube.publish.status.uploading', async () => {
      // If the upload rejects, onKept is not called and no URL is returned.
      const url = await publishToYoutube(props, fields);
      props.onKept();
      return { url };
    });
  }

  // Serves as condition and value in one: false until a publication succeeds, then its URL.
  const url = state.status === 'success' && state.url;
  // While publishing there are no buttons, and Escape is handled only when idle. Retry merely
  // resets the state, which brings the form back with the values as typed, and the user confirms
  // again to upload.
  const panel: PreviewPanel = {
    content:
      state.status === 'idle' ? (
        <YoutubeForm fields={fields} onChange={(change) => setFields({ ...fields, ...change })} />
      ) : (
        <PublishStatus target="youtube" state={state}>
          {url && <LinkField url={url} label={t('youtube.publish.videoUrl')} />}
        </PublishStatus>
      ),
    actions: state.status !== 'publishing' && (
      <>
        <Button onClick={hide}>{t(url ? 'common.close' : 'common.cancel')}</Button>
        {state.status === 'idle' && (
          <Button
            kind="primary"
            icon="publish"
            disabled={!fields.title.trim()}
            onClick={handleYoutubePublish}
          >
            {t('youtube.publish.confirmAndPublish')}
          </Button>
        )}
        {state.status === 'error' && (
          <Button kind="primary" icon="refresh" onClick={reset}>
            {t('common.retry')}
          </Button>
        )}
        {url && <OpenLinkButton url={url} label={t('youtube.publish.viewVideo')} />}
      </>
    ),
    onEscape: state.status === 'idle' ? hide : undefined,
  };
  const label = t('youtube.publish.title');
  return (
    <VideoPreviewModal
      {...props}
      panel={isShown ? panel : undefined}
      extraAction={
        isConnected && (
          <Button icon="smart_display" className="mr-auto" title={label} onClick={show}>
            {label}
          </Button>
        )
      }
    />
  );
}
