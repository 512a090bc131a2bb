import type { Ref, RefObject } from 'react';
import { currentHub } from '#page/hub/store';
import type { EditingArea } from '#page/richtext/editing-area';
import { Button, IconButton } from '#page/ui/controls/Button';
import { useTranslation } from '#page/ui/text/translation';
import {
  handleGenerateDescriptionForGuide,
  handleGenerateTagsForGuide,
  handleGenerateTitleForGuide,
} from './header-texts';
import { useIsRunning } from './state';

const rowButtons = {
  title: { tooltip: 'stepGuide.generateTitleTooltip', run: handleGenerateTitleForGuide },
  tags: { tooltip: 'stepGuide.generateTagsTooltip', run: handleGenerateTagsForGuide },
} as const;

/** A request would wait until all texts are rewritten, and then replace what was typed meanwhile. */
const useIsRewriting = () => useIsRunning('translation', 'style');

/** Shows while the pointer is over its row, which has the class `group/row`. */
export function AiRowButton({ task }: { readonly task: keyof typeof rowButtons }) {
  const { t } = useTranslation();
  const { tooltip, run } = rowButtons[task];
  const isRunning = useIsRunning(task);
  const visibility =
    'opacity-0 group-hover/row:opacity-100 group-hover/row:disabled:opacity-50 focus-visible:opacity-100';
  return (
    <IconButton
      small
      icon="smart_toy"
      title={t(tooltip)}
      busy={isRunning}
      disabled={useIsRewriting()}
      className={`mr-2 self-center ${isRunning ? '' : visibility}`}
      onClick={() => void run()}
    />
  );
}

/** Writes into the open box of the description. */
export function AiDescriptionButton({
  area,
}: {
  readonly area: RefObject<EditingArea | undefined>;
}) {
  const { t } = useTranslation();
  return (
    <Button
      small
      kind="quiet"
      icon="smart_toy"
      title={t('stepGuide.generateDescriptionTooltip')}
      busy={useIsRunning('description')}
      disabled={useIsRewriting()}
      onClick={() =>
        void handleGenerateDescriptionForGuide(currentHub().editGuideDescription, area)
      }
    >
      {t('stepGuide.generateDescription')}
    </Button>
  );
}

interface EmptyDescriptionProps {
  readonly editButton: Ref<HTMLButtonElement>;
  onEdit(): void;
}

/** Offers to type the missing description, or to have it written. */
export function EmptyDescription({ editButton, onEdit }: EmptyDescriptionProps) {
  const { t } = useTranslation();
  const isRewriting = useIsRewriting();
  if (useIsRunning('description')) {
    return (
      <p role="status" className="-my-1 flex items-center gap-2 py-1.5 text-sm text-muted">
        <span className="spinner my-0 text-primary" />
        {t('stepGuide.generateDescription')}...
      </p>
    );
  }
  return (
    <p className="relative -mx-2 -my-1 rounded-md px-2 py-1.5 text-sm text-muted italic hover:bg-ink/5">
      {/* Stretched over the whole line, under the link. */}
      <button
        ref={editButton}
        type="button"
        className="whitespace-pre after:absolute after:inset-0"
        onClick={onEdit}
      >
        {t('stepGuide.description.empty')}
      </button>
      <button
        type="button"
        className="link relative disabled:cursor-not-allowed disabled:no-underline disabled:opacity-50"
        disabled={isRewriting}
        onClick={() => void handleGenerateDescriptionForGuide('')}
      >
        {t('stepGuide.description.emptyAILink')}
      </button>
      .
    </p>
  );
}
