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

/** The categories that a user may publish into, by name. An empty allow-list restricts nothing. */
export function offeredCategories(
  categories: readonly KbCategory[],
  { canCreateKBCategories, allowedKBCategories }: CategoryRights,
): KbCategory[] {
  const isRestricted = !canCreateKBCategories && allowedKBCategories.length > 0;
  return categories
    .filter(({ id, parentId }) => !isRestricted || parentId || allowedKBCategories.includes(id))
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
