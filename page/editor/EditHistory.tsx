/*
 * Shows the history of the open guide as a card that is folded at first. The entries are put into
 * the page only while it is unfolded, each as one translated sentence made by `describe`. Whether
 * it is unfolded is local state and is lost when the card is unmounted.
 */
import { useState } from 'react';
import type { Translate } from '#locales/translate';
import type { HistoryEntry } from '#model/guide/guide';
import { Icon } from '#page/ui/Icon';
import { useTranslation } from '#page/ui/text/translation';
import { useGuide } from './open-guide';

/** Who changed the guide and when, newest first. */
export function EditHistory() {
  const { t } = useTranslation();
  const history = useGuide((guide) => guide.history);
  const [isExpanded, setExpanded] = useState(false);
  // Covers a guide without a history as well as an empty one: no card appears at all.
  if (!history?.length) return null;
  // The items get their keys before the list is reversed. An entry thus keeps its key when a newer
  // one is appended, though it moves down on the page.
  return (
    <section data-guide-section className="card">
      <button
        type="button"
        aria-expanded={isExpanded}
        className="flex w-full items-center justify-between gap-4 rounded-lg px-6 py-4 text-sm font-semibold hover:bg-ink/5"
        onClick={() => setExpanded(!isExpanded)}
      >
        {t('stepGuide.editHistory.title')}
        <Icon
          name={isExpanded ? 'expand_less' : 'expand_more'}
          className="text-[20px] text-muted"
        />
      </button>
      {isExpanded && (
        <ol className="grid gap-2 px-6 pt-1 pb-6 text-sm wrap-anywhere text-muted">
          {history.map((entry, index) => <li key={index}>{describe(t, entry)}</li>).toReversed()}
        </ol>
      )}
    </section>
  );
}

/**
 * `satisfies` demands a text for every action in the type, so adding an action there fails to
 * compile until it has one here.
 */
const entryTexts = {
  created: 'stepGuide.editHistory.created_entry',
  modified: 'stepGuide.editHistory.modified_entry',
} as const satisfies Record<HistoryEntry['action'], unknown>;

function describe(
  t: Translate,
  { action, version, user, userName, timestamp }: HistoryEntry,
): string {
  // An empty `userName` gives way to `user` too, because of `||`. The time is written in the
  // reader's own locale and time zone.
  return t(
    // A later version of the program may have stored another action.
    entryTexts[action] ?? entryTexts.modified,
    version,
    userName || user,
    new Date(timestamp).toLocaleString(),
  );
}
