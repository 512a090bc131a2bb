/** The rule by which the library and the header's search box find guides. */
import type { GuideDetails } from '../guide';

export type SearchableGuide = Pick<GuideDetails, 'id' | 'title' | 'tags' | 'description' | 'steps'>;

/** A search box has one line, so no query can match across two fields. */
const fieldSeparator = '\n';

interface Entry {
  guide: SearchableGuide;
  readonly text: string;
  /** A query that the text lacks. Typing on cannot find it either, so the text need not be read again. */
  lacks?: string;
  /** A query that the text contains, and with it every part of that query. */
  contains?: string;
}

export function isBlankQuery(query: string): boolean {
  return !query.trim();
}

/** Searches guides, and caches their plain texts: parsing HTML at every key press is too slow. */
export class GuideSearch {
  readonly #plainText: (html: string) => string;
  /** By id, so that an entry outlives a reload of the list, which makes new objects. */
  readonly #entries = new Map<string, Entry>();

  constructor(plainText: (html: string) => string) {
    this.#plainText = plainText;
  }

  /**
   * The guides whose title, tags, description or own steps contain the query, in their order. Case is ignored;
   * accents and blanks count. A blank query matches nothing.
   */
  find<T extends SearchableGuide>(guides: readonly T[], query: string): T[] {
    if (isBlankQuery(query)) return [];
    const lowerCase = query.toLowerCase();
    return guides.filter((guide) => {
      const entry = this.#entryOf(guide);
      if (entry.lacks !== undefined && lowerCase.includes(entry.lacks)) return false;
      if (entry.contains?.includes(lowerCase)) return true;
      const isFound = entry.text.includes(lowerCase);
      entry[isFound ? 'contains' : 'lacks'] = lowerCase;
      return isFound;
    });
  }

  /** Everything searchable in a guide, in lower case. Call it ahead of time to fill the cache. */
  textOf(guide: SearchableGuide): string {
    return this.#entryOf(guide).text;
  }

  #entryOf(guide: SearchableGuide): Entry {
    const cached = this.#entries.get(guide.id);
    if (cached && hasSameTexts(cached.guide, guide)) {
      cached.guide = guide;
      return cached;
    }
    const fields = [
      guide.title,
      ...guide.tags,
      this.#plainText(guide.description),
      ...guide.steps.flatMap((step) => [step.title, this.#plainText(step.description)]),
    ];
    const entry = { guide, text: fields.join(fieldSeparator).toLowerCase() };
    this.#entries.set(guide.id, entry);
    return entry;
  }

  /** Drops the cached texts of all other guides. */
  keepOnly(guides: readonly SearchableGuide[]): void {
    const ids = new Set(guides.map(({ id }) => id));
    for (const id of this.#entries.keys()) if (!ids.has(id)) this.#entries.delete(id);
  }
}

function hasSameTexts(one: SearchableGuide, other: SearchableGuide): boolean {
  if (one === other) return true;
  return (
    one.title === other.title &&
    one.description === other.description &&
    one.tags.join(fieldSeparator) === other.tags.join(fieldSeparator) &&
    one.steps.length === other.steps.length &&
    one.steps.every(({ title, description }, index) => {
      const step = other.steps[index];
      return title === step?.title && description === step.description;
    })
  );
}
