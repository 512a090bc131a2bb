import { useTranslation } from '#page/ui/text/translation';
import { shortcutLabel, type NewGuideEntry } from './entries';

interface EntryDetailsProps {
  readonly entry: NewGuideEntry;
  /** Absent for a group, which has nothing to run. */
  readonly onClick: (() => void) | undefined;
}

/** Describes an entry of the New menu. A click runs it; the keyboard has the entry's row for that. */
export function EntryDetails({ entry, onClick }: EntryDetailsProps) {
  const { t } = useTranslation();
  return (
    <div
      role="none"
      className={`relative grid min-h-[340px] w-1/2 content-center justify-items-center gap-2 bg-subtle p-8 text-center ${onClick ? 'cursor-pointer' : ''}`}
      onClick={onClick}
    >
      {entry.shortcutKey && (
        <kbd className="tag absolute top-3 right-3 font-[inherit] text-muted">
          {shortcutLabel(entry.shortcutKey)}
        </kbd>
      )}
      <div className="relative mb-4 grid size-28 place-items-center rounded-full bg-surface text-[56px] shadow-sm">
        <span className={`grid ${entry.animation ?? ''}`}>{entry.icon}</span>
        {entry.badge && <span className="tag tone-info absolute -bottom-2">{entry.badge(t)}</span>}
      </div>
      <h2 className="text-xl font-semibold">{t(entry.label)}</h2>
      <p className="min-h-[4lh] text-muted">{t(entry.description)}</p>
    </div>
  );
}
