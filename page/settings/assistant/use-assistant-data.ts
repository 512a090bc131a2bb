/*
 * Loads a tenant's branding and queries together, and again when the tenant or the load number
 * changes. The data carries the number of the load that delivered it, so comparing the two numbers
 * takes the place of a loading flag. patchBranding alters the loaded branding in place, without a
 * request.
 */
import { useEffect, useState } from 'react';
import type { KbBranding, KbQuery } from '#model/knowledge/records';
import { failureText } from '#page/knowledge/failure-text';
import { getKBBranding } from '#page/outside/cloud/knowledge/branding';
import { getKBQueries } from '#page/outside/cloud/knowledge/queries';
import { currentTranslation } from '#page/ui/text/translation';

interface AssistantData {
  readonly branding?: KbBranding;
  readonly queries: readonly KbQuery[];
  /** The number of the load that delivered it. */
  readonly load: number;
}

export function useAssistantData(tenantId: string) {
  // Starts at load 0 while the first load is number 1, so the first render already counts as
  // loading.
  const [data, setData] = useState<AssistantData>({ queries: [], load: 0 });
  const [error, setError] = useState<string>();
  const [load, setLoad] = useState(1);

  useEffect(() => {
    // The cleanup clears this, so that a slow answer for an earlier tenant or load cannot replace
    // newer data.
    let isLatest = true;
    Promise.all([getKBBranding(tenantId), getKBQueries(tenantId)])
      .then(([branding, queries]) => isLatest && setData({ branding, queries, load }))
      .catch((cause: unknown) =>
        setError(failureText(cause, currentTranslation().t('aiAssistant.settings.errorLoadData'))),
      );
    return () => {
      isLatest = false;
    };
  }, [tenantId, load]);

  const { branding, queries } = data;
  return {
    branding,
    queries,
    error,
    isLoading: data.load !== load,
    // The old data stays in place until the new load delivers.
    reload: () => setLoad(load + 1),
    patchBranding: (fields: KbBranding) =>
      setData((old) => ({ ...old, branding: { ...old.branding, ...fields } })),
  };
}
