/*
 * Draws a ring and a percentage for the used share of a limit, with both numbers beside it. The
 * ring is a dashed circle laid over a plain one, and from 100 percent on the colours change and a
 * notice appears.
 */
import { Notice } from '#page/ui/notices';
import { useTranslation } from '#page/ui/text/translation';

const RADIUS = 54;
/**
 * The dash is as long as the whole ring, so the dash offset is the part left undrawn: at 25
 * percent it is three quarters of this length.
 */
const CIRCUMFERENCE = 2 * Math.PI * RADIUS;
const ring = { cx: 60, cy: 60, r: RADIUS, fill: 'none', strokeWidth: 12 };

/** How much of the assistant's query quota is used. */
export function UsageGauge({ used, limit }: { readonly used: number; readonly limit: number }) {
  const { t } = useTranslation();
  // A limit of zero or less counts as 0 percent, which avoids a division by zero. The value is not
  // capped here: 1200 of 1000 gives 120, which the text shows while the arc stops at a full
  // circle.
  const percent = limit > 0 ? (used * 100) / limit : 0;
  const isExhausted = percent >= 100;
  return (
    <section className="card grid gap-4 p-6">
      <h3 className="text-lg font-semibold">{t('settings.aiAssistant.queriesUsed')}</h3>
      <div className="flex items-center gap-6">
        <div className="grid size-30 place-items-center *:col-start-1 *:row-start-1">
          <svg viewBox="0 0 120 120" className="-rotate-90" aria-hidden>
            <circle {...ring} className="stroke-line" />
            <circle
              {...ring}
              strokeDasharray={CIRCUMFERENCE}
              strokeDashoffset={CIRCUMFERENCE * (1 - Math.min(percent, 100) / 100)}
              className={`transition-[stroke-dashoffset,stroke] duration-500 ease-out ${isExhausted ? 'stroke-(--danger-tint)' : 'stroke-(--primary-fill)'}`}
            />
          </svg>
          <span className={`text-xl font-semibold ${isExhausted ? 'text-danger' : ''}`}>
            {`${Math.round(percent)}%`}
          </span>
        </div>
        <p className="text-xl">
          <span className="text-2xl font-semibold">{used.toLocaleString()}</span>
          <span className="text-muted">{` / ${limit.toLocaleString()}`}</span>
        </p>
      </div>
      {isExhausted && <Notice tone="danger">{t('settings.aiAssistant.limitReached')}</Notice>}
    </section>
  );
}
