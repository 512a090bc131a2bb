/** What each field of a guide means to the program. A new field compiles only once it stands here. */
import type { Guide } from './guide';

/**
 * `edit`: a change of it counts as an edit, which the guide is saved for. `drive` and `knowledgeBase`: it ties the
 * guide to its copy there. `other`: whatever changes it saves it too.
 */
type FieldRole = 'edit' | 'drive' | 'knowledgeBase' | 'other';

const roles = {
  id: 'other',
  userId: 'other',
  name: 'other',
  title: 'edit',
  description: 'edit',
  descriptionVisible: 'edit',
  createdAt: 'other',
  modifiedAt: 'other',
  steps: 'edit',
  videoDimensions: 'other',
  folderId: 'other',
  language: 'other',
  includeIndex: 'edit',
  includeHistoryInExport: 'edit',
  tags: 'edit',
  isFavorite: 'other',
  history: 'other',
  frames: 'edit',
  renderedFrames: 'edit',
  videoFiles: 'other',
  videoNames: 'other',
  videoRecordedAt: 'other',
  videoAuthors: 'other',
  videoNotes: 'other',
  deletedAt: 'other',
  driveFileId: 'drive',
  driveVideoFileId: 'drive',
  lastSynced: 'drive',
  isPublishedToKB: 'knowledgeBase',
  publishedCategoryId: 'knowledgeBase',
  publishedSubcategoryId: 'knowledgeBase',
  kbIsUnlisted: 'knowledgeBase',
  kbExcludeFromAI: 'knowledgeBase',
  sizeInBytes: 'knowledgeBase',
  views: 'knowledgeBase',
  helpfulVotes: 'knowledgeBase',
  totalVotes: 'knowledgeBase',
} as const satisfies Record<keyof Guide, FieldRole>;

type FieldOf<Role extends FieldRole> = {
  [Field in keyof Guide]-?: (typeof roles)[Field] extends Role ? Field : never;
}[keyof Guide];

export function fieldsOf<Role extends FieldRole>(role: Role): readonly FieldOf<Role>[] {
  const fields = Object.keys(roles) as (keyof Guide)[];
  return fields.filter((field): field is FieldOf<Role> => roles[field] === role);
}

/** Returns the guide without its ties to copies elsewhere. */
export function withoutLinks(guide: Guide, places: readonly ('drive' | 'knowledgeBase')[]): Guide {
  const copy = { ...guide };
  for (const field of places.flatMap((place) => fieldsOf(place))) delete copy[field];
  return copy;
}
