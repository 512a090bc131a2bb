/** Reads what colleagues stored in the knowledge base. `unreadable` replaces a name or title that is no text. */
import type { Change } from '../account/fields';
import { likeSample, shownText } from '../stored-record';
import type { KbBranding, KbCategory, KbGuideEntry, KbMeta } from './records';

type Stored = Readonly<Record<string, unknown>>;

const entrySample: Change<KbGuideEntry> = {
  htmlContent: '',
  categoryId: '',
  subcategoryId: '',
  createdAt: '',
  modifiedAt: '',
  language: '',
  uploadedBy: '',
  uploadedByName: '',
  sizeInBytes: 0,
  views: 0,
  helpfulVotes: 0,
  totalVotes: 0,
};

export function readEntry(id: string, stored: Stored, unreadable: string): KbGuideEntry {
  // The order matters: the defaults come first, so that members found by `likeSample` replace
  // them. `id` and `title` come last, so that the record's id is the argument, whatever is stored
  // under that name.
  return {
    htmlContent: '',
    categoryId: null,
    subcategoryId: null,
    createdAt: '',
    modifiedAt: '',
    ...likeSample<KbGuideEntry>(stored, entrySample),
    id,
    title: shownText(stored.title, unreadable) ?? '',
  };
}

export function readCategory(id: string, stored: Stored, unreadable: string): KbCategory {
  // Only `parentId` goes through the sample. The name is read separately, because `unreadable` may
  // have to take its place.
  const { parentId } = likeSample<KbCategory>(stored, { parentId: '' });
  return { id, name: shownText(stored.name, unreadable) ?? '', parentId };
}

export function readMeta(stored: Stored): KbMeta {
  return likeSample<KbMeta>(stored, { storageUsed: 0, storageLimit: 0, updatedAt: '' });
}

const brandingSample: Change<KbBranding> = {
  logo: '',
  primaryColor: '',
  name: '',
  kbTitle: '',
  kbFavicon: '',
  layoutMode: 'portal',
  defaultTheme: 'light',
  kbTemplateId: '',
  noResultContactUrl: '',
  noAnswerText: '',
  noAnswerButtonText: '',
  welcomeMessage: '',
  chatWindowTitle: '',
  assistantButtonConfig: { icon: 'chat', shape: 'circle', text: '' },
  assistantTheme: 'light',
};

/** Members that can be cleared, which the portal tells from missing ones. */
const clearable = ['logo', 'kbFavicon', 'kbTemplateId'] as const;

export function readBranding(stored: Stored): KbBranding {
  // The strict comparison tells a stored null from a missing member, which is undefined. `{ logo:
  // null }` gives one pair, `['logo', null]`, and adds nothing for `kbFavicon`.
  const cleared = clearable.filter((name) => stored[name] === null).map((name) => [name, null]);
  // The nulls are spread last, so they override whatever the string samples yielded for the same
  // names.
  return { ...likeSample<KbBranding>(stored, brandingSample), ...Object.fromEntries(cleared) };
}
