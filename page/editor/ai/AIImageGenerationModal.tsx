import { useState } from 'react';
import { pictureOf } from '#page/drawing/data-url';
import { generateImageFromPrompt } from '#page/outside/ai';
import { Button } from '#page/ui/controls/Button';
import { Field, TextArea } from '#page/ui/controls/Field';
import { Icon } from '#page/ui/Icon';
import { Notice } from '#page/ui/notices';
import { Dialog } from '#page/ui/overlays/Dialog';
import { useTranslation } from '#page/ui/text/translation';
import type { StepTarget } from '../commands/command';
import { checkPicture, handleUploadImageForStep } from '../picture/actions';
import { useAiRequest } from './use-ai-request';

const imageStyles = [
  { key: 'photorealistic', icon: 'camera_alt' },
  { key: '3d-render', icon: 'view_in_ar' },
  { key: 'drawing', icon: 'brush' },
  { key: 'pixel-art', icon: 'grid_on' },
  { key: 'abstract', icon: 'gesture' },
  { key: 'watercolor', icon: 'palette' },
  { key: 'line-art', icon: 'line_style' },
  { key: 'isometric', icon: 'architecture' },
] as const;

type ImageStyle = (typeof imageStyles)[number]['key'];

interface AIImageGenerationModalProps extends Pick<StepTarget, 'guideId' | 'step'> {
  onClose(): void;
}

/** Has a step's picture made from a description. */
export function AIImageGenerationModal({ onClose, ...target }: AIImageGenerationModalProps) {
  const { t } = useTranslation();
  const [prompt, setPrompt] = useState('');
  const [selectedStyle, setSelectedStyle] = useState<ImageStyle>('photorealistic');
  const { answer: dataUrl, error, isLoading, send } = useAiRequest<string>();
  const isDisabled = isLoading || !prompt.trim();

  function handleGenerate() {
    const style = t(`aiImageGenerator.styles.${selectedStyle}`);
    void send((signal) => generateReadableImage(prompt, style, signal));
  }
  function handleAddImage() {
    if (dataUrl) handleUploadImageForStep(target, pictureOf(dataUrl));
    onClose();
  }
  return (
    <Dialog
      className="max-w-4xl"
      icon={<Icon name="smart_toy" />}
      title={t('aiImageGenerator.title')}
      onClose={(by) => (by !== 'escape' || !isLoading) && onClose()}
      actions={
        <>
          <Button onClick={onClose}>{t('common.cancel')}</Button>
          {dataUrl && (
            <Button disabled={isDisabled} onClick={handleGenerate}>
              {t('aiImageGenerator.regenerate')}
            </Button>
          )}
          <Button
            kind="primary"
            disabled={isDisabled}
            onClick={dataUrl ? handleAddImage : handleGenerate}
          >
            {t(dataUrl ? 'aiImageGenerator.addImage' : 'aiImageGenerator.generate')}
          </Button>
        </>
      }
    >
      <div className="grid grid-cols-[2fr_3fr] gap-6 text-ink">
        <div className="flex min-w-0 flex-col gap-4">
          <Field label={t('aiImageGenerator.promptLabel')}>
            <TextArea
              rows={4}
              placeholder={t('aiImageGenerator.promptPlaceholder')}
              value={prompt}
              onChange={setPrompt}
            />
          </Field>
          <StyleChoice value={selectedStyle} onChange={setSelectedStyle} />
        </div>
        <div className="relative grid min-h-[400px] place-items-center rounded-lg border bg-subtle p-6">
          {isLoading && <span role="status" className="spinner size-8 text-primary" />}
          {error && <Notice tone="danger">{error}</Notice>}
          {dataUrl && (
            <img
              src={dataUrl}
              alt={t('aiImageGenerator.alt')}
              className="absolute inset-0 size-full object-contain p-2"
            />
          )}
          {!isLoading && !error && !dataUrl && (
            <p className="text-muted">{t('aiImageGenerator.previewArea')}</p>
          )}
        </div>
      </div>
    </Dialog>
  );
}

interface StyleChoiceProps {
  readonly value: ImageStyle;
  onChange(style: ImageStyle): void;
}

function StyleChoice({ value, onChange }: StyleChoiceProps) {
  const { t } = useTranslation();
  return (
    <fieldset className="grid grid-cols-2 gap-2">
      <legend className="mb-2 text-sm font-semibold">{t('aiImageGenerator.styleLabel')}</legend>
      {imageStyles.map(({ key, icon }) => (
        <Button
          key={key}
          icon={icon}
          aria-pressed={key === value}
          className="flex-col gap-1 px-2 py-2 whitespace-normal aria-pressed:bg-primary aria-pressed:text-on-primary"
          onClick={() => onChange(key)}
        >
          {t(`aiImageGenerator.styles.${key}`)}
        </Button>
      ))}
    </fieldset>
  );
}

async function generateReadableImage(
  prompt: string,
  style: string,
  signal: AbortSignal,
): Promise<string> {
  const dataUrl = await generateImageFromPrompt(prompt, style, signal);
  try {
    await checkPicture(pictureOf(dataUrl));
    return dataUrl;
  } catch (cause) {
    throw new Error('Failed to generate image from AI.', { cause });
  }
}
