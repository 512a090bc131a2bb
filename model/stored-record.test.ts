import { expect, test } from 'vitest';
import { readAccessEntry } from './account/logs';
import { readAccount } from './admin/accounts';
import { readBranding, readEntry } from './knowledge/read-records';

test('an account is read whatever its document holds', () => {
  const stored = {
    id: 'forged',
    name: { x: 1 },
    company: 5,
    email: null,
    kbStorageLimit: NaN,
    kbStorageUsed: Infinity,
    allowedKBCategories: ['a', { x: 1 }, null],
    layoutSettings: {
      fontFamily: 7,
      header: 'x',
      coverPage: { logoMaxWidth: 5, titleAlignment: 5 },
    },
    isDisabled: true,
  };
  expect(readAccount('u', stored, 'Unknown')).toEqual({
    id: 'u',
    name: 'Unknown',
    email: undefined,
    allowedKBCategories: ['a'],
    layoutSettings: { coverPage: { logoMaxWidth: 5 } },
    isDisabled: true,
  });
});

test('a published guide is listed even without a readable title', () => {
  const stored = { title: ['x'], categoryId: { x: 1 }, modifiedAt: 5, embedding: [0.5] };
  expect(readEntry('g', stored, 'Unknown')).toMatchObject({
    id: 'g',
    title: 'Unknown',
    categoryId: null,
    modifiedAt: '',
    embedding: [0.5],
  });
});

test('a cleared logo stays cleared', () => {
  expect(readBranding({ logo: null, name: null, kbTitle: 5 })).toEqual({ logo: null });
});

const access = { userId: 'u', role: 'user', timestamp: '2025-01-02T03:04:05.678Z' };

test.each([
  [{ username: { x: 1 } }, true],
  [{ userId: 5 }, false],
  [{ role: ['admin'] }, false],
  [{ timestamp: 'soon' }, false],
])('an access entry with %j is listed: %s', (fields, isListed) => {
  const entry = readAccessEntry('a', { ...access, ...fields });
  expect(entry).toEqual(
    isListed ? { ...access, id: 'a', email: '', version: '', username: '' } : undefined,
  );
});
