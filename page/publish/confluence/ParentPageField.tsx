/*
 * Offers pages of one space while the user types the beginning of a title. Typing changes the
 * query, and an effect searches for it after a pause and fills the list; clicking a result hands
 * the page to the owner, which keeps it as the value. The field shows the chosen page's title if
 * there is one, and the query otherwise.
 */
import { useEffect, useState } from 'react';
import type { ConfluenceSettings } from '#model/account/integrations';
import { Field, TextInput } from '#page/ui/controls/Field';
import { Icon } from '#page/ui/Icon';
import { useTranslation } from '#page/ui/text/translation';
import { type Page, searchPages } from './service';

const MIN_QUERY_LENGTH = 3;
const DEBOUNCE_MS = 500;

interface ParentPageFieldProps {
  readonly spaceKey: string;
  readonly settings: ConfluenceSettings;
  readonly value: Page | undefined;
  onChange(page: Page | undefined): void;
}

/** Searches a space for the page to publish under. */
export function ParentPageField({ spaceKey, settings, value, onChange }: ParentPageFieldProps) {
  const { t } = useTranslation();
  const [query, setQuery] = useState('');
  const [results, setResults] = useState<readonly Page[]>([]);
  // The query whose search is running, or undefined. Comparing it with the current query keeps the
  // icon from spinning for an older one.
  const [searchedQuery, setSearchedQuery] = useState<string>();
  const isSearching = searchedQuery === query;

  useEffect(() => {
    if (!isSearchable(query)) return undefined;
    // Cleared when the query, space or settings change or the field goes away. A request already
    // sent is not cancelled, so a late answer must not replace newer results.
    let isCurrent = true;
    async function search() {
      setSearchedQuery(query);
      try {
        const pages = await searchPages(spaceKey, query, settings);
        if (isCurrent) setResults(pages);
      } catch (error) {
        // A failed search is only logged, and the results of the one before stay in the list.
        console.error('Error searching pages:', error);
      }
      if (isCurrent) setSearchedQuery(undefined);
    }
    const timer = setTimeout(() => void search(), DEBOUNCE_MS);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [query, spaceKey, settings]);

  function update(text: string, page?: Page) {
    setQuery(text);
    // Going from "abc" to "abcd" and back would otherwise show the first, abandoned search as
    // still running.
    setSearchedQuery(undefined);
    // No search follows a text that is too short, so nothing else would empty the list.
    if (!isSearchable(text)) setResults([]);
    // Typing passes no page and so drops the chosen parent, as an edited title no longer stands
    // for it.
    onChange(page);
  }
  return (
    <div className="grid grid-cols-1 gap-2">
      <Field label={t('confluence.publish.selectParentPage')}>
        <div className="relative">
          <TextInput
            className="pr-10"
            placeholder={t('confluence.publish.parentPagePlaceholder')}
            aria-busy={isSearching}
            value={value?.title ?? query}
            onChange={update}
          />
          <Icon
            name={isSearching ? 'refresh' : 'search'}
            className={`absolute top-2.5 right-3 text-[20px] text-muted ${isSearching ? 'animate-spin' : ''}`}
          />
        </div>
      </Field>
      {results.length > 0 && (
        <div className="max-h-40 overflow-y-auto rounded-md border p-1">
          {results.map((page) => (
            <button
              key={page.id}
              type="button"
              className="menu-item w-full"
              onClick={() => update('', page)}
            >
              <span className="truncate">{page.title}</span>
            </button>
          ))}
        </div>
      )}
    </div>
  );
}

function isSearchable(query: string): boolean {
  // Spaces count towards the length but do not suffice: "ab " is searched, three spaces are not.
  return query.length >= MIN_QUERY_LENGTH && query.trim() !== '';
}
