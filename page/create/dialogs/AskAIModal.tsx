import { useState } from 'react';
import { Button } from '#page/ui/controls/Button';
import { Field, TextInput } from '#page/ui/controls/Field';
import { Icon } from '#page/ui/Icon';
import { Dialog } from '#page/ui/overlays/Dialog';
import { Menu, MenuItem } from '#page/ui/overlays/Menu';
import { AIGradientIcon } from '#page/ui/pictures';
import { useTranslation } from '#page/ui/text/translation';
import { handleCreateGuideFromPrompt, useIsGeneratingGuideFromPrompt } from '../sources/prompt';

const documentTypes = [
  { id: 'guide', icon: '📘' },
  { id: 'sop', icon: '📋' },
  { id: 'procedure', icon: '📝' },
  { id: 'tutorial', icon: '🎓' },
  { id: 'checklist', icon: '✅' },
  { id: 'instructions', icon: '🔧' },
  { id: 'onboarding', icon: '👋' },
  { id: 'troubleshooting', icon: '🔍' },
] as const;

type DocumentType = (typeof documentTypes)[number];

/** Composes the request for a guide from a document type and a topic. */
export function AskAIModal({ onClose }: { onClose(): void }) {
  const { t } = useTranslation();
  const isGenerating = useIsGeneratingGuideFromPrompt();
  const [type, setType] = useState<DocumentType>(documentTypes[0]);
  const [topic, setTopic] = useState('');
  const prefix = t(`askAI.types.${type.id}`);
  const hasTopic = topic.trim() !== '';

  function submit() {
    if (!hasTopic) return;
    onClose();
    void handleCreateGuideFromPrompt(`${prefix} ${topic}`);
  }
  return (
    <Dialog
      icon={<AIGradientIcon />}
      title={t('askAI.title')}
      className="max-w-xl"
      onClose={(by) => (by === 'button' || (by === 'escape' && !isGenerating)) && onClose()}
      onSubmit={submit}
      actions={
        <>
          <Button disabled={isGenerating} onClick={onClose}>
            {t('common.cancel')}
          </Button>
          <Button kind="primary" type="submit" busy={isGenerating} disabled={!hasTopic}>
            {t(isGenerating ? 'askAI.generating' : 'askAI.button')}
          </Button>
        </>
      }
    >
      <div className="grid grid-cols-1 gap-4">
        <p className="text-muted">{t('askAI.subtitle')}</p>
        <TypeMenu selected={type} disabled={isGenerating} onSelect={setType} />
        <Field label={t('askAI.topicLabel')}>
          <TextInput
            data-autofocus
            disabled={isGenerating}
            placeholder={t(`askAI.placeholders.${type.id}`)}
            value={topic}
            onChange={setTopic}
          />
        </Field>
        {hasTopic && (
          <div className="rounded-md bg-subtle p-4">
            <p className="text-xs text-muted">{t('askAI.preview')}</p>
            <p className="wrap-anywhere">
              "{prefix} <b className="font-semibold text-primary">{topic}</b>"
            </p>
          </div>
        )}
      </div>
    </Dialog>
  );
}

interface TypeMenuProps {
  readonly selected: DocumentType;
  readonly disabled: boolean;
  onSelect(type: DocumentType): void;
}

function TypeMenu({ selected, disabled, onSelect }: TypeMenuProps) {
  const { t } = useTranslation();
  const labelOf = ({ id, icon }: DocumentType) => `${icon} ${t(`askAI.types.${id}`)}...`;
  return (
    <div role="group" aria-label={t('askAI.typeLabel')} className="field">
      <span className="text-sm font-semibold">{t('askAI.typeLabel')}</span>
      <Menu
        className="max-h-[300px] w-[anchor-size(width)] max-w-none"
        button={(props) => (
          <Button {...props} disabled={disabled} className="justify-between font-normal">
            <span className="truncate">{labelOf(selected)}</span>
            <Icon name="expand_more" />
          </Button>
        )}
      >
        {documentTypes.map((type) => (
          <MenuItem key={type.id} checked={type === selected} onSelect={() => onSelect(type)}>
            {labelOf(type)}
          </MenuItem>
        ))}
      </Menu>
    </div>
  );
}
