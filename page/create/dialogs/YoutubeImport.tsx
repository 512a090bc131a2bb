import { useState } from 'react';
import { isYoutubeUrl } from '#model/guide/steps/youtube-link';
import { youtubeHosts } from '#page/outside/configuration';
import { Button } from '#page/ui/controls/Button';
import { Field } from '#page/ui/controls/Field';
import { Icon } from '#page/ui/Icon';
import { Dialog } from '#page/ui/overlays/Dialog';
import { YoutubeIcon } from '#page/ui/pictures';
import { useTranslation } from '#page/ui/text/translation';
import { handleStartYoutubeImport } from '../sources/youtube';
import { AddressInput } from './AddressInput';

export function YoutubeImport({ onClose }: { onClose(): void }) {
  const { t } = useTranslation();
  const [url, setUrl] = useState('');
  const [isInvalid, setInvalid] = useState(false);

  function submit() {
    if (!isYoutubeUrl(url, youtubeHosts())) return setInvalid(true);
    onClose();
    void handleStartYoutubeImport(url);
  }
  return (
    <Dialog
      icon={<YoutubeIcon className="text-danger" />}
      title={
        <>
          {t('creator.importYoutube')}
          <span className="tag tone-info ml-2 align-middle">Beta</span>
        </>
      }
      className="max-w-xl"
      onClose={(by) => by !== 'backdrop' && onClose()}
      onSubmit={submit}
      actions={
        <>
          <Button onClick={onClose}>{t('common.cancel')}</Button>
          <Button kind="primary" type="submit" disabled={!url.trim()}>
            {t('fileUpload.importFromYoutube')}
          </Button>
        </>
      }
    >
      <div className="grid gap-4">
        <p className="text-muted">{t('fileUpload.youtubeDescription')}</p>
        <Field
          label={t('importYoutube.urlLabel')}
          error={isInvalid && t('fileUpload.invalidYoutubeUrl')}
        >
          <AddressInput
            placeholder={t('fileUpload.youtubeUrlPlaceholder')}
            value={url}
            onChange={(text) => {
              setUrl(text);
              setInvalid(false);
            }}
          />
        </Field>
        <div className="flex justify-between gap-4 text-sm text-muted">
          <p className="flex gap-2">
            <Icon name="check_circle" className="text-[18px] text-success" />
            {t('fileUpload.worksBetterWithTutorials')}
          </p>
          <p className="flex gap-2">
            <Icon name="timer" className="text-[18px]" />
            {t('importYoutube.maxDurationWarning')}
          </p>
        </div>
        <details className="group notice tone-warning block">
          <summary className="flex cursor-pointer items-center gap-2 font-semibold">
            <Icon name="warning" className="text-[18px] text-tone" />
            {t('importYoutube.legalWarningTitle')}
            <Icon name="expand_more" className="ml-auto text-[20px] group-open:rotate-180" />
          </summary>
          <p className="pt-2 whitespace-pre-line">{t('importYoutube.legalWarningContent')}</p>
        </details>
      </div>
    </Dialog>
  );
}
