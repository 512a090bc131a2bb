/** Whether any of the texts contains the search text, ignoring case. An empty search matches everything. */
export function matchesSearch(search: string, ...texts: (string | undefined)[]): boolean {
  const wanted = search.toLowerCase();
  return texts.some((text) => (text ?? '').toLowerCase().includes(wanted));
}
