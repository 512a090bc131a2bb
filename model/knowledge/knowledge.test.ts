/*
 * Pins down the exact text of portal links and embed code, which categories a user is offered, how
 * a remembered placement is reduced, and how byte counts are written. Tables pair inputs with
 * expected results. The link rows call their builders while the table is being built, before any
 * test runs. The portal and category constants are shared between cases and only read.
 */
import { expect, test } from 'vitest';
import { formatBytes } from '../format-bytes';
import { offeredCategories, placementWithin } from './categories';
import {
  categoryLink,
  consoleLink,
  embedCode,
  guideLink,
  homeLink,
  rootLink,
} from './portal-links';

const portal = { baseUrl: 'B', tenantId: 'T' };
const manualDark = { layoutMode: 'manual', defaultTheme: 'dark' } as const;
const portalLight = { layoutMode: 'portal', defaultTheme: 'light' } as const;

test.each([
  [guideLink(portal, 'G'), 'B/guide.html?tenantId=T&guideId=G'],
  [guideLink(portal, 'a "b"&c', {}), 'B/guide.html?tenantId=T&guideId=a+%22b%22%26c'],
  [guideLink(portal, 'G', manualDark), 'B/index.html?tenantId=T&guideId=G&mode=1&dark=true'],
  [homeLink(portal, manualDark), 'B/index.html?tenantId=T&mode=1&dark=true'],
  [homeLink(portal, portalLight), 'B/?tenantId=T&mode=0&dark=false'],
  [rootLink(portal, manualDark), 'B/?tenantId=T&mode=1&dark=true'],
  [rootLink(portal), 'B/?tenantId=T'],
  [
    categoryLink(portal, 'C', portalLight),
    'B/index.html?tenantId=T&mode=0&dark=false&categoryId=C&hoc=true',
  ],
  [consoleLink(portal), 'B/index.html?tenantId=T'],
])('portal link %s', (link, expected) => {
  expect(link).toBe(expected);
});

// A saved layout puts `mode` before `dark`, and the later `mode: '0'` replaces its value but not
// its position. Without a saved layout, the key is new and lands after `dark`.
test.each([
  [manualDark, 'mode=0&dark=true'],
  [{ defaultTheme: 'dark' } as const, 'dark=true&mode=0'],
])('the embed code for %j has the portal layout, in place or appended', (saved, query) => {
  expect(embedCode(portal, 'G', saved)).toBe(
    `<iframe src="B/guide.html?tenantId=T&guideId=G&${query}&embed=true" width="400" height="600" frameborder="0" allowfullscreen></iframe>`,
  );
});

const categories = [
  { id: 'sales', name: 'Sales' },
  { id: 'billing', name: 'billing' },
  { id: 'tax', name: 'Tax', parentId: 'billing' },
];

// A subcategory is offered whatever the allow-list says, so `tax` is in each row. In the second
// row the empty allow-list restricts nothing.
test.each([
  [true, ['billing'], 'billing sales tax'],
  [false, [], 'billing sales tax'],
  [false, ['billing'], 'billing tax'],
])(
  'may create: %s, allowed: %j, offered: %s',
  (canCreateKBCategories, allowedKBCategories, ids) => {
    const offered = offeredCategories(categories, { canCreateKBCategories, allowedKBCategories });
    expect(offered.map(({ id }) => id).join(' ')).toBe(ids);
  },
);

// `tax` belongs to `billing`, so under `sales` only the main category survives. An unknown main
// category drops both parts.
test.each([
  ['billing', 'tax', { categoryId: 'billing', subcategoryId: 'tax' }],
  ['sales', 'tax', { categoryId: 'sales', subcategoryId: null }],
  ['deleted', 'tax', { categoryId: null, subcategoryId: null }],
])('a remembered placement %s/%s keeps what is offered', (categoryId, subcategoryId, kept) => {
  expect(placementWithin(categories, { categoryId, subcategoryId })).toEqual(kept);
});

test('byte counts have no trailing zeros', () => {
  // 1,234,567 / 1024² is about 1.177, hence 1.18 MB.
  const texts = [0, 500, 1536, 1_234_567, 1024 ** 3].map((bytes) => formatBytes(bytes));
  expect(texts).toEqual(['0 Bytes', '500 Bytes', '1.5 KB', '1.18 MB', '1 GB']);
});
