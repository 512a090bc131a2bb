import { useMemo } from 'react';
import type { Language } from '#locales/languages';
import { guideStepCounts } from '#model/guide/embedded';
import { newestFirst } from '#model/guide/newest-first';
import { useHub } from '#page/hub/store';
import { RecordPanel } from '#page/recorder/RecordPanel';
import { useSession } from '#page/session/session';
import { Empty } from '#page/ui/notices';
import { useTranslation } from '#page/ui/translation';
import { GuideRow } from './GuideRow';

/** The user's guides, and where new ones begin. */
export function Library() {
  const { t, lang } = useTranslation();
  const name = useSession((session) => session.userSettings.name);
  const guides = useHub((hub) => hub.guides);
  const folders = useHub((hub) => hub.folders);
  const counts = useMemo(() => guideStepCounts(guides), [guides]);
  const dates = useMemo(() => dateFormat(lang), [lang]);
  const shown = useMemo(() => {
    const kept = guides.filter((guide) => !guide.deletedAt);
    return newestFirst(kept, (guide) => guide.modifiedAt ?? guide.createdAt);
  }, [guides]);
  return (
    <div className="mx-auto grid max-w-[960px] gap-8 p-6">
      <div className="flex flex-wrap items-center gap-4">
        <h1 className="min-w-0 flex-1 text-2xl font-semibold wrap-anywhere">
          {t('app.header.welcome', name)}
        </h1>
      </div>
      {shown.length ? (
        <ul className="card divide-y overflow-hidden" aria-label={t('library.folders.all')}>
          {shown.map((guide) => (
            <GuideRow
              key={guide.id}
              guide={guide}
              dates={dates}
              steps={counts.get(guide.id) ?? 0}
              folder={folders.find((folder) => folder.id === guide.folderId)}
            />
          ))}
        </ul>
      ) : (
        <Empty icon="description" title={t('tutorial.steps.newGuide')} />
      )}
      <RecordPanel />
    </div>
  );
}

/** Chromium knows no months in these languages. There a date is written in figures, in the order of another one. */
const figures: Readonly<Partial<Record<Language, string>>> = { eu: 'en-ZA', gl: 'es' };

function dateFormat(lang: Language): Intl.DateTimeFormat {
  const order = figures[lang];
  return order
    ? new Intl.DateTimeFormat(order)
    : new Intl.DateTimeFormat(lang, { dateStyle: 'medium' });
}
