/*
 * Lists the tags of the guides outside the trash in a section that starts closed, with a search
 * box and a limit on how many appear at first. The data narrows in steps: countTags makes the
 * sorted list, searchTags filters it by the query, and a slice cuts it to the first page. The
 * number in the heading is that of all tags, whatever the query.
 */
import { useMemo, useState } from 'react';
import { isBlankQuery } from '#model/guide/library/search';
import { handleDeleteTagWithConfirm, handleToggleTag } from '#page/guides/operations/guide';
import { useHub } from '#page/hub/store';
import { Button } from '#page/ui/controls/Button';
import { SearchInput } from '#page/ui/controls/Field';
import { Icon } from '#page/ui/Icon';
import { useTranslation } from '#page/ui/text/translation';
import { countTags, type TagCount } from '../filtering';
import { NavEntry } from './NavEntry';
import { SectionToggle } from './SectionToggle';

const TAG_PAGE_SIZE = 100;

export function TagsSection() {
  const { t, lang } = useTranslation();
  const guides = useHub((hub) => hub.guides);
  const [isExpanded, setExpanded] = useState(false);
  const [query, setQuery] = useState('');
  // Stays true once the button is pressed, so later searches also show all their results at once.
  const [showsAll, setShowsAll] = useState(false);
  const tagCounts = useMemo(() => countTags(guides, lang), [guides, lang]);
  // Kept apart from the counting, so that typing filters the existing list and does not go through
  // all guides again.
  const found = useMemo(() => searchTags(tagCounts, query), [tagCounts, query]);
  // With 250 tags found, 100 are shown and the button below offers the other 150.
  const shown = showsAll ? found : found.slice(0, TAG_PAGE_SIZE);
  return (
    <>
      <SectionToggle
        className="mt-4 w-full"
        isExpanded={isExpanded}
        onToggle={() => setExpanded(!isExpanded)}
      >
        {t('library.tags.title')}
        <span className="mr-2 ml-auto text-xs font-normal">{tagCounts.length}</span>
      </SectionToggle>
      {isExpanded && (
        <div className="grid grid-cols-1 gap-1">
          {tagCounts.length > 0 && (
            <SearchInput
              className="m-1"
              placeholder={t('library.tags.searchPlaceholder')}
              value={query}
              onChange={setQuery}
            />
          )}
          {shown.map((tagCount) => (
            <TagEntry key={tagCount.tag} {...tagCount} />
          ))}
          {shown.length < found.length && (
            <Button small kind="quiet" className="text-primary" onClick={() => setShowsAll(true)}>
              {t('library.tags.showMore', found.length - shown.length)}
            </Button>
          )}
          {!found.length && (
            <p className="px-3 py-2 text-sm text-muted">
              {t(tagCounts.length ? 'library.tags.noResults' : 'library.tags.noTags')}
            </p>
          )}
        </div>
      )}
    </>
  );
}

/**
 * Finds the query anywhere in a tag, whatever the case, and keeps the order: "AX" finds both "tax"
 * and "Tax", which remain separate entries. A blank query returns the list itself, uncopied.
 */
function searchTags(tagCounts: readonly TagCount[], query: string): readonly TagCount[] {
  if (isBlankQuery(query)) return tagCounts;
  return tagCounts.filter(({ tag }) => tag.toLowerCase().includes(query.toLowerCase()));
}

/**
 * The filter holds the tag in its exact spelling, because matchesFilter compares it as it stands:
 * choosing "Tax" does not list a guide tagged only "tax".
 */
function TagEntry({ tag, count }: TagCount) {
  const { t } = useTranslation();
  return (
    <NavEntry
      filter={{ type: 'tag', id: tag }}
      label={tag}
      count={count}
      icon={() => <Icon name="tag" />}
      onDropGuide={(id) => void handleToggleTag(id, tag)}
      dropClassName="ring-primary"
      action={{
        icon: 'delete',
        title: t('common.delete'),
        run: () => void handleDeleteTagWithConfirm(tag),
      }}
    />
  );
}
