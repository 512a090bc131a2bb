/*
 * Reports a successful publication and, where there is a portal, offers the guide's link and embed
 * code for copying. Without links it falls back to a general message and a notice about the
 * portal, since the publication itself has still succeeded.
 */
import { useState } from 'react';
import { Button } from '#page/ui/controls/Button';
import { CopyButton } from '#page/ui/controls/CopyButton';
import { Field, TextArea, TextInput } from '#page/ui/controls/Field';
import { Icon } from '#page/ui/Icon';
import { Notice } from '#page/ui/notices';
import { useTranslation } from '#page/ui/text/translation';

interface Props {
  /**
   * Used only in the message that goes with links. The general one doesn't name the guide.
   */
  readonly title: string;
  /** Absent without a portal. */
  readonly links: { readonly url: string; readonly embedCode: string } | undefined;
}

/**
 * Names both the button and the text area, which has no visible label of its own.
 */
const EMBED_LABEL = 'Incrustar en sitio web';
/**
 * Serves as `onChange` for the two read-only fields, whose text can be selected but not edited.
 */
const ignore = () => undefined;

export function PublishResult({ title, links }: Props) {
  const { t } = useTranslation();
  // Starts folded each time, as the dialog mounts this component only on success.
  const [isEmbedOpen, setEmbedOpen] = useState(false);
  // Only the first block has the `status` role, so screen readers announce the outcome without the
  // link fields.
  return (
    <div className="grid grid-cols-1 gap-4">
      <div role="status" className="grid justify-items-center gap-2 text-center wrap-anywhere">
        <Icon name="check_circle" className="text-[48px] text-success" />
        <h3 className="text-lg font-semibold">{t('notifications.publishSuccess.title')}</h3>
        <p className="text-muted">
          {links ? t('notifications.publishSuccess.kb.message', title) : t('kb.publishedInfo')}
        </p>
      </div>
      {!links && <Notice tone="info">{t('kb.noPortal')}</Notice>}
      {links && (
        <>
          <Field label="Enlace Directo">
            <div className="flex gap-2">
              <TextInput readOnly value={links.url} onChange={ignore} />
              <CopyButton text={links.url} />
            </div>
          </Field>
          <Button
            kind="quiet"
            small
            className="justify-self-start"
            icon={isEmbedOpen ? 'expand_less' : 'expand_more'}
            aria-expanded={isEmbedOpen}
            onClick={() => setEmbedOpen(!isEmbedOpen)}
          >
            {EMBED_LABEL}
          </Button>
          {isEmbedOpen && (
            <div className="grid justify-items-end gap-2">
              <TextArea
                readOnly
                rows={4}
                aria-label={EMBED_LABEL}
                className="font-mono text-xs break-all"
                value={links.embedCode}
                onChange={ignore}
              />
              <CopyButton small text={links.embedCode} label="Copiar Código" />
            </div>
          )}
        </>
      )}
    </div>
  );
}
