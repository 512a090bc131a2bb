import type { UserDocument } from '../account/user';
import type { KbCategory, KbPlacement } from './records';

export type CategoryRights = Pick<UserDocument, 'canCreateKBCategories' | 'allowedKBCategories'>;

export function mainCategories(categories: readonly KbCategory[]): KbCategory[] {
  return categories.filter((category) => !category.parentId);
}

export function subcategoriesOf(
  categories: readonly KbCategory[],
  parentId: string | null,
): KbCategory[] {
  return parentId ? categories.filter((category) => category.parentId === parentId) : [];
}

/** Whether a user may publish into chosen categories only. An empty allow-list restricts nothing. */
export function isRestricted(rights: CategoryRights): boolean {
  return !rights.canCreateKBCategories && rights.allowedKBCategories.length > 0;
}

/**
 * The categories that a user may publish into, by name.
 * @param ownId where the user's own entry is filed: it may stay there
 */
export function offeredCategories(
  categories: readonly KbCategory[],
  rights: CategoryRights,
  ownId?: string | null,
): KbCategory[] {
  const isOffered = (id: string) =>
    !isRestricted(rights) || rights.allowedKBCategories.includes(id) || id === ownId;
  return categories
    .filter(({ id, parentId }) => parentId || isOffered(id))
    .toSorted((a, b) => a.name.localeCompare(b.name));
}

/** Drops the parts of a placement that are not among the categories. */
export function placementWithin(
  categories: readonly KbCategory[],
  wanted: KbPlacement,
): KbPlacement {
  const main = mainCategories(categories).find(({ id }) => id === wanted.categoryId);
  const categoryId = main?.id ?? null;
  const sub = subcategoriesOf(categories, categoryId).find(({ id }) => id === wanted.subcategoryId);
  return { categoryId, subcategoryId: sub?.id ?? null };
}
