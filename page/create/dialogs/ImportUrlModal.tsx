import { useState } from 'react';
import { closeDialog } from '#page/hub/dialogs';
import { Button } from '#page/ui/controls/Button';
import { Field } from '#page/ui/controls/Field';
import { Icon } from '#page/ui/Icon';
import { Notice } from '#page/ui/notices';
import { Dialog } from '#page/ui/overlays/Dialog';
import { useTranslation } from '#page/ui/text/translation';
import { runUrlImportGeneration } from '../sources/web-page';
import { AddressInput } from './AddressInput';

export function ImportUrlModal({ onClose }: { onClose(): void }) {
  const { t } = useTranslation();
  const [url, setUrl] = useState('');
  const [isInvalid, setInvalid] = useState(false);

  function submit() {
    const protocol = URL.parse(url)?.protocol;
    if (protocol !== 'http:' && protocol !== 'https:') return setInvalid(true);
    onClose();
    closeDialog('creator');
    void runUrlImportGeneration(url);
  }
  return (
    <Dialog
      icon={<Icon name="language" />}
      title={t('importUrl.title')}
      className="max-w-lg"
      onClose={onClose}
      onSubmit={submit}
      actions={
        <>
          <Button onClick={onClose}>{t('common.cancel')}</Button>
          <Button kind="primary" type="submit" disabled={!url}>
            {t('importUrl.generateGuide')}
          </Button>
        </>
      }
    >
      <div className="grid gap-4">
        <p className="text-muted">{t('importUrl.description')}</p>
        <Field label={t('importUrl.urlLabel')} error={isInvalid && t('importUrl.invalidUrl')}>
          <AddressInput
            type="url"
            required
            placeholder={t('importUrl.urlPlaceholder')}
            value={url}
            onChange={(text) => {
              setUrl(text);
              setInvalid(false);
            }}
          />
        </Field>
        <Notice tone="success">{t('importUrl.tip')}</Notice>
      </div>
    </Dialog>
  );
}
