import { useState } from 'react';
import { type GuideStep, stepPicture } from '#model/guide/guide';
import { numberEmbeddedSteps } from '#model/guide/steps/outline';
import { useHub } from '#page/hub/store';
import { Icon } from '#page/ui/Icon';
import { RichText } from '#page/ui/text/Html';
import { useTranslation } from '#page/ui/text/translation';
import { LazyPicture } from '../picture/LazyPicture';

interface EmbeddedGuideRendererProps {
  readonly guideId: string;
  /** The number of the step that embeds the guide; it may be empty. */
  readonly parentNumber: string;
}

/** Another guide inside a step's card, for reading only. Guides that it embeds in turn are not expanded. */
export function EmbeddedGuideRenderer({ guideId, parentNumber }: EmbeddedGuideRendererProps) {
  const { t } = useTranslation();
  const guide = useHub((hub) => hub.fullyLoadedGuides.get(guideId));
  const [isExpanded, setExpanded] = useState(true);
  if (!guide)
    return <p className="py-0.5 wrap-anywhere text-warning">{t('embedGuide.notFound', guideId)}</p>;
  return (
    <div>
      <button
        type="button"
        aria-expanded={isExpanded}
        className="-mx-2 -mt-1 flex w-full items-center gap-2 rounded-md px-2 py-1 text-left hover:bg-ink/5"
        onClick={() => setExpanded(!isExpanded)}
      >
        <Icon name={isExpanded ? 'expand_less' : 'expand_more'} className="text-muted" />
        <span className="min-w-0">
          <span className="block text-xs font-semibold tracking-wide text-muted uppercase">
            {t('embedGuide.embeddedTitle')}
          </span>
          <span className="flex gap-2 text-lg font-semibold wrap-anywhere">
            <Icon name="menu_book" className="text-[22px] text-tone" />
            <span dir="auto">{guide.title}</span>
          </span>
        </span>
      </button>
      {isExpanded && (
        <ol className="mt-3 flex flex-col gap-6 border-t pt-4 empty:hidden">
          {numberEmbeddedSteps(guide.steps, parentNumber).map(({ step, numbering }) => (
            <EmbeddedStep
              key={step.id}
              step={step}
              label={numbering}
              picture={stepPicture(guide, step)}
            />
          ))}
        </ol>
      )}
    </div>
  );
}

interface EmbeddedStepProps {
  readonly step: GuideStep;
  readonly label: string;
  readonly picture: Blob | undefined;
}

function EmbeddedStep({ step, label, picture }: EmbeddedStepProps) {
  return (
    <li className="flex gap-3">
      <span className="min-w-10 flex-none text-right font-semibold text-muted tabular-nums">
        {label}
      </span>
      <div className="min-w-0 flex-1">
        <p dir="auto" className="font-semibold wrap-anywhere">
          {step.title}
        </p>
        {step.description && <RichText text={step.description} className="mt-1 *:last:mb-0" />}
        {picture && (
          <LazyPicture picture={picture} className="mt-3 w-full rounded-md border object-contain" />
        )}
      </div>
    </li>
  );
}
