import { useEffect, useRef } from 'react';
import { useSession } from '#page/session/session';
import { useTranslation } from '#page/ui/translation';
import { Recording } from './Recording';
import { useRecordings } from './recordings';
import { Sources } from './Sources';

/** Records a screen or a window, and shows what came of it, until guides are made of recordings. */
export function RecordPanel() {
  const { t } = useTranslation();
  const userId = useSession(({ user }) => user?.uid ?? '');
  const recordings = useRecordings(({ [userId]: own }) => own) ?? [];
  const list = useRef<HTMLDivElement>(null);
  useEffect(
    () =>
      useRecordings.subscribe(() => requestAnimationFrame(() => list.current?.scrollIntoView())),
    [],
  );
  return (
    <section className="grid max-w-[1000px] gap-6">
      <div className="grid gap-1">
        <h2 className="text-xl font-semibold">{t('recorder.title')}</h2>
        <p className="text-muted">
          {t('tutorial.steps.selectMonitor')} {t('tutorial.steps.recording')}
        </p>
      </div>
      <Sources />
      <div ref={list} className="grid scroll-mt-6 gap-8">
        {recordings.map((result, index) => (
          <Recording key={recordings.length - index} result={result} />
        ))}
      </div>
    </section>
  );
}
