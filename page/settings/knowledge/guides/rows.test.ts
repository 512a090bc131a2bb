/*
 * Checks with four small entries how guides become rows and how search and sort arrange them,
 * spelling each result as the ids in order.
 */
import { expect, test } from 'vitest';
import type { KbGuideEntry } from '#model/knowledge/records';
import { rowsOf, searchAndSort, type SortKey } from './rows';

const entry = (id: string, fields: Partial<KbGuideEntry>): KbGuideEntry => ({
  id,
  title: id,
  htmlContent: '',
  categoryId: null,
  subcategoryId: null,
  createdAt: '',
  modifiedAt: '',
  ...fields,
});

/**
 * The entries cover the sources of an author: a and c carry the name, b gets Mia from userNames,
 * and d falls back to the id u4.
 */
const rows = rowsOf({
  categories: [{ id: 'c1', name: 'Billing' }],
  userNames: new Map([['u2', 'Mia']]),
  entries: [
    entry('a', { uploadedBy: 'u1', uploadedByName: 'Zoe', helpfulVotes: 1, totalVotes: 1 }),
    entry('b', { title: 'Pay an invoice', uploadedBy: 'u2', categoryId: 'c1', isUnlisted: true }),
    entry('c', { title: 'Invoices', uploadedBy: 'u3', uploadedByName: 'Abe', totalVotes: 2 }),
    entry('d', { uploadedBy: 'u4', categoryId: 'deleted', helpfulVotes: 3, totalVotes: 4 }),
  ],
});

// a and d tie in feedback, as (1 + 1) / (1 + 2) equals (3 + 1) / (4 + 2), so a stays ahead of d in
// both directions. With its leading blank, ' invoice' doesn't match 'Invoices'.
test.each<[string, SortKey, 'asc' | 'desc', string]>([
  ['', 'author', 'asc', 'cbda'],
  ['', 'feedback', 'asc', 'cbad'],
  ['', 'feedback', 'desc', 'adbc'],
  ['', 'category', 'asc', 'acdb'],
  ['  ', 'isUnlisted', 'desc', 'bacd'],
  ['INVOICE', 'title', 'asc', 'cb'],
  [' invoice', 'title', 'asc', 'b'],
])('search %j by %s %s gives %s', (search, key, direction, ids) => {
  const found = searchAndSort(rows, search, { key, direction });
  expect(found.map(({ id }) => id).join('')).toBe(ids);
});
