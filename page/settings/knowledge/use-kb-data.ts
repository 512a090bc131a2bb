/*
 * Loads what the sub-tabs of the knowledge base settings share and hands it out as one object.
 * Calling reload raises a number on which the effect depends, which starts a new load; the old
 * data stays in place until the new set arrives. Calling patch changes the loaded data directly,
 * and that holds until the next load overwrites it.
 */
import { useEffect, useState } from 'react';
import type { KbBranding, KbCategory, KbGuideEntry } from '#model/knowledge/records';
import { failureText } from '#page/knowledge/failure-text';
import { getKBBranding } from '#page/outside/cloud/knowledge/branding';
import { getKBCategories } from '#page/outside/cloud/knowledge/categories';
import { getKBGuides } from '#page/outside/cloud/knowledge/entries';
import { getUserNames } from '#page/outside/cloud/knowledge/user-names';

export interface KbData {
  readonly entries: readonly KbGuideEntry[];
  readonly categories: readonly KbCategory[];
  readonly branding: KbBranding | undefined;
  /** By uid. */
  readonly userNames: ReadonlyMap<string, string>;
}

/** What the sub-tabs share. */
export interface KnowledgeBase extends KbData {
  readonly tenantId: string;
  /** Loads everything again. A failure replaces the tab. */
  readonly reload: () => void;
  /** Changes the loaded data without a reload. */
  readonly patch: (change: (data: KbData) => Partial<KbData>) => void;
}

const NO_DATA: KbData = { entries: [], categories: [], branding: undefined, userNames: new Map() };

export function useKbData(tenantId: string) {
  const [data, setData] = useState(NO_DATA);
  const [error, setError] = useState<string>();
  // Loads are numbered, so that only the latest one counts.
  const [requestedLoad, setRequestedLoad] = useState(1);
  // Starts below requestedLoad, so isLoading is true from the first render on.
  const [finishedLoad, setFinishedLoad] = useState(0);

  useEffect(() => {
    let isLatest = true;
    fetchData(tenantId)
      .then((loaded) => isLatest && setData(loaded))
      .catch((cause: unknown) =>
        setError(failureText(cause, 'Failed to load Knowledge Base data.')),
      )
      .finally(() => isLatest && setFinishedLoad(requestedLoad));
    // Runs before the next load starts and on unmounting, so the data of a slower, older load
    // can't replace newer data.
    return () => {
      isLatest = false;
    };
  }, [tenantId, requestedLoad]);

  const kb: KnowledgeBase = {
    ...data,
    tenantId,
    // Counts up from the current number, not from that of this render, so it also works for a
    // handler that still holds an older kb.
    reload: () => setRequestedLoad((load) => load + 1),
    patch: (change) => setData((old) => ({ ...old, ...change(old) })),
  };
  return { kb, isLoading: finishedLoad !== requestedLoad, error };
}

async function fetchData(tenantId: string): Promise<KbData> {
  // The four requests run together, and one failure fails the whole load, so the data is never
  // filled in part.
  const [entries, categories, branding, userNames] = await Promise.all([
    getKBGuides(tenantId),
    getKBCategories(tenantId),
    getKBBranding(tenantId),
    getUserNames(tenantId),
  ]);
  return { entries, categories, branding, userNames };
}
