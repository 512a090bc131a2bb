import { useTranslation } from '#page/ui/text/translation';

interface Props {
  readonly children: string;
  /** Shows the reset link. */
  readonly onReset?: () => void;
}

/** The caption of a block of the export menu. */
export function ChoiceCaption({ children, onReset }: Props) {
  const { t } = useTranslation();
  const reset = t('export.resetLanguage');
  return (
    <div className="flex items-baseline justify-between gap-2 text-sm">
      <span className="font-semibold">{children}</span>
      {onReset && (
        <button type="button" className="link" title={reset} onClick={onReset}>
          {reset}
        </button>
      )}
    </div>
  );
}
