/*
 * Checks the path from a stored account through its edit form to the saved update, then the
 * sorting, searching and CSV export of the administrators' table.
 */
import { expect, test } from 'vitest';
import { toCsv } from '../csv';
import { adminFormOf, adminUpdateOf, userFormOf, userUpdateOf } from './accounts';
import { type AdminSort, adminsReport, sortedAdmins } from './admin-table';

const MB = 1024 ** 2;

test('saving a user without stored rights writes the defaults', () => {
  expect(userUpdateOf({ id: 'bob' }, userFormOf({}))).toEqual({
    name: '',
    canManageKB: false,
    canPublishToKB: true,
    canCreateKBCategories: true,
    allowedKBCategories: [],
    kbStorageLimit: 1024 * MB,
  });
});

// A user who may create categories needs no list of allowed ones, so saving empties it. The limit
// of 500.5 MB is rounded down to whole megabytes.
test.each([
  [true, []],
  [false, ['sales']],
])('with the category right %s, the stored categories are %j', (canCreateKBCategories, stored) => {
  const form = userFormOf({ canCreateKBCategories, allowedKBCategories: ['sales'] });
  expect(userUpdateOf({ id: 'bob', kbStorageLimit: 500.5 * MB }, form)).toMatchObject({
    allowedKBCategories: stored,
    kbStorageLimit: 500 * MB,
  });
});

// A stored query quota of 0 is kept, but a stored storage limit of 0 counts as absent and opens as
// the default 1024.
test('an absent query quota opens as 12000, a stored 0 stays, and an empty storage field saves 0', () => {
  expect(adminFormOf({ id: 'ann' }).queryLimit).toBe('12000');
  const form = adminFormOf({ id: 'ann', aiAssistantQueryLimit: 0, kbStorageLimit: 0 });
  expect(form).toMatchObject({ queryLimit: '0', storageLimitMb: '1024' });
  expect(adminUpdateOf({ ...form, storageLimitMb: '' }).kbStorageLimit).toBe(0);
});

const admins = [
  { id: 'a', email: '=2+"2"@firm.example' },
  { id: 'b', email: 'Zoe@firm.example', registeredAt: '2024-01-01T00:00:00Z' },
  { id: 'c', email: 'eva@shop.example', registeredAt: '2025-01-01T00:00:00Z' },
];
const stats = new Map([['b', { userCount: 1, guideCount: 2, kbGuideCount: 3, aiQueries: 4 }]]);

// Accounts a and c have no statistics and tie at 0; they keep their listed order in both
// directions, so descending is not the reverse of ascending. By email, eva precedes Zoe because
// case is ignored.
test.each<[AdminSort['key'], AdminSort['direction'], string]>([
  ['registeredAt', 'desc', 'cba'],
  ['email', 'asc', 'acb'],
  ['userCount', 'asc', 'acb'],
  ['userCount', 'desc', 'bac'],
])('sorted by %s, %s: %s', (key, direction, order) => {
  const rows = sortedAdmins(admins, stats, '', { key, direction });
  expect(rows.map(({ account }) => account.id).join('')).toBe(order);
});

test('the report holds the found accounts, and no formula', () => {
  const rows = sortedAdmins(admins, stats, 'FIRM', { key: 'aiQueries', direction: 'desc' });
  // The apostrophe before `=` makes a spreadsheet show the address as text instead of calculating
  // it.
  expect(toCsv(adminsReport(rows)).split('\n')).toEqual([
    '\uFEFFEmail,Usuarios,Documentos,Guías en KB,Consultas IA',
    '"Zoe@firm.example",1,2,3,4',
    `"'=2+""2""@firm.example",0,0,0,0`,
  ]);
});
