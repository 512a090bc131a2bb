/*
 * Shows how much of the tenant's storage is used, as a bar, two sizes and a percentage. The
 * numbers come from a live subscription to the quota record or, until that arrives, from the
 * owner's session document. When the owner's storage is full, the hook also starts a recount in
 * the cloud.
 */
import { useEffect, useState } from 'react';
import { formatBytes } from '#model/format-bytes';
import { DEFAULT_STORAGE_LIMIT, type StorageUsage, storageUsage } from '#model/knowledge/quota';
import type { KbMeta } from '#model/knowledge/records';
import { recountStorage } from '#page/outside/cloud/knowledge/recount';
import { subscribeToKBMeta } from '#page/outside/cloud/live-documents';
import { useSession } from '#page/session/session';
import { Notice, Progress } from '#page/ui/notices';
import { useTranslation } from '#page/ui/text/translation';

const HIGH_PERCENT = 75;
const CRITICAL_PERCENT = 90;

/** Absent for a user other than the owner until the tenant has a quota record. */
export function StoragePanel({ tenantId }: { readonly tenantId: string }) {
  const { t } = useTranslation();
  const usage = useStorageUsage(tenantId);
  if (!usage) return null;
  const { used, limit } = usage;
  // Use may exceed the limit: 6 GB of 5 GB would be 120 percent and is shown as 100.0%, while the
  // text still gives both sizes.
  const percent = Math.min((used * 100) / limit, 100);
  return (
    <section className="card grid gap-2 p-6">
      <h3 className="text-lg font-semibold">{t('kb.storageUsage')}</h3>
      <Progress value={percent / 100} label={t('kb.storageUsage')} className={barColor(percent)} />
      <p className="flex justify-between text-sm text-muted">
        <span>{`${formatBytes(used)} / ${formatBytes(limit)}`}</span>
        <span>{`${percent.toFixed(1)}%`}</span>
      </p>
      {percent >= CRITICAL_PERCENT && <Notice tone="danger">{t('kb.storageLimitMessage')}</Notice>}
    </section>
  );
}

function barColor(percent: number): string {
  if (percent > CRITICAL_PERCENT) return '*:bg-(--danger-tint)';
  return percent > HIGH_PERCENT ? '*:bg-(--warning-tint)' : '';
}

/**
 * The live quota record wins over the owner's document. A record without a limit keeps the one shown before. A full one
 * is counted again for the owner, since any publisher may have written it.
 */
function useStorageUsage(tenantId: string): StorageUsage | undefined {
  const owner = useSession(({ userDocument }) =>
    userDocument?.id === tenantId ? userDocument : undefined,
  );
  const [meta, setMeta] = useState<KbMeta>();
  useEffect(
    () =>
      subscribeToKBMeta(tenantId, (next) => {
        if (next === 'missing') return;
        setMeta((old) => ({ ...next, storageLimit: next.storageLimit || old?.storageLimit }));
      }),
    [tenantId],
  );
  const used = meta?.storageUsed ?? 0;
  // A limit of 0 counts as none, because || falls through to the owner's limit and then to the
  // default.
  const limit = meta?.storageLimit || owner?.kbStorageLimit || DEFAULT_STORAGE_LIMIT;
  const needsRecount = owner !== undefined && used >= limit;
  useEffect(() => {
    // The effect depends on this boolean and not on the numbers, so further updates while the
    // storage stays full start no other recount. Falling below the limit and filling up again
    // does.
    if (!needsRecount) return;
    recountStorage(tenantId).catch((error) =>
      console.error('The storage in use could not be counted:', error),
    );
  }, [tenantId, needsRecount]);
  return meta ? { used, limit } : owner && storageUsage(undefined, owner);
}
