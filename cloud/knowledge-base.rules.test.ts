/*
 * Checks who may read and change a knowledge base, both its documents and its public files, with
 * one cast of users for both. Document cases go through whoIsAllowed, which works on the stored
 * documents. File cases call the file rules directly, with claims that customClaims derives from
 * the same user documents. A change to a stored user can therefore shift the expected names in
 * both tables.
 */
import { expect, test } from 'vitest';
import { customClaims } from './server/accounts/custom-claims';
import { FileRules } from './server/rules/file-rules';
import { parseRules } from './server/rules/parse';
import type { Operation } from './server/rules/syntax';
import { type Case, type Data, toDocument, whoIsAllowed } from './server/testing/rule-cases';
import fileRulesText from './storage.rules';

/**
 * The limit expected where the tenant's admin has no kbStorageLimit: unset may write exactly this
 * value into its knowledge base.
 */
const GIB = 1024 ** 3;
/**
 * An ordinary user of admin with no flags set. As writer shows, missing flags still let a user
 * publish and create categories, but not manage.
 */
const member = { role: 'user', createdBy: 'admin' };

/**
 * The numbers differ on purpose of telling limits apart: admin has 9000 in the user document but
 * 500 in the knowledge base, and full already uses 900 of 500. The user gone may manage but is
 * disabled, so it appears in no expected list. The guide 'moved' exists under both admin and rival
 * with narrow as its uploader, which shows that authorship counts only inside one's own tenant.
 */
const stored: Readonly<Record<string, Data>> = {
  'users/boss': { role: 'superadmin' },
  'users/admin': { role: 'admin', kbStorageLimit: 9000 },
  'users/manager': { ...member, canManageKB: true, canPublishToKB: false },
  'users/writer': member,
  'users/narrow': { ...member, canCreateKBCategories: false, allowedKBCategories: ['billing'] },
  'users/reader': { ...member, canPublishToKB: false },
  'users/gone': { ...member, canManageKB: true, isDisabled: true },
  'users/rival': { role: 'admin', kbStorageLimit: 700 },
  'users/hired': { role: 'user', createdBy: 'rival', kbStorageLimit: 5 * GIB },
  'users/unset': { role: 'admin' },
  'users/full': { role: 'admin' },
  'users/filler': { role: 'user', createdBy: 'full' },
  'knowledgeBases/admin': { storageUsed: 10, storageLimit: 500 },
  'knowledgeBases/unset': { storageLimit: 0 },
  'knowledgeBases/full': { storageUsed: 900, storageLimit: 500 },
  'knowledgeBases/admin/branding/config': { name: 'Firm' },
  'knowledgeBases/admin/guides/one': { uploadedBy: 'writer', views: 4 },
  'knowledgeBases/admin/guides/filed': { uploadedBy: 'writer', categoryId: 'billing' },
  'knowledgeBases/admin/guides/closed': { uploadedBy: 'writer', categoryId: 'sales' },
  'knowledgeBases/admin/guides/moved': { uploadedBy: 'narrow', categoryId: 'sales' },
  'knowledgeBases/rival/guides/moved': { uploadedBy: 'narrow', categoryId: 'sales' },
  'knowledgeBases/admin/categories/billing': { name: 'Billing' },
  'knowledgeBases/admin/queries/one': {},
};

/** Each case lists everyone who is allowed; everyone else must be denied. */
const everybody =
  'boss admin manager writer narrow reader gone rival hired unset full filler nobody'.split(' ');
/**
 * The groups build on each other, and each lists its names in the order of everybody. The expected
 * strings joined from them match only while that order holds.
 */
const managers = 'admin manager';
const publishers = `${managers} writer narrow`;
const tenant = `${publishers} reader`;
const kb = 'knowledgeBases/admin';

/**
 * Usage and limit are checked together. In admin's knowledge base, with a limit of 500, publishers
 * may record 500 bytes in use, but only admin may record 1e15. Above the limit, filler may still
 * go down from 900 to 800, but not up to 901. When rival's knowledge base is created, rival has to
 * write its own limit of 700, while hired has to write GIB; the 5 GIB in hired's own document are
 * refused.
 */
const documentCases: Case[] = [
  // Quota
  ['get', kb, {}, tenant],
  ['update', kb, { storageUsed: 20, updatedAt: 'now' }, publishers],
  ['update', kb, { storageUsed: 20, storageLimit: 501 }, ''],
  ['update', kb, { storageUsed: 20, storageLimit: 9000 }, ''],
  ['update', kb, { storageUsed: 20, storageLimit: 0 }, ''],
  ['update', kb, { storageUsed: -1 }, ''],
  ['update', kb, { storageUsed: 500 }, publishers],
  ['update', kb, { storageUsed: 1e15 }, 'admin'],
  // Its limit was cut below what is in use.
  ['update', 'knowledgeBases/full', { storageUsed: 800 }, 'full filler'],
  ['update', 'knowledgeBases/full', { storageUsed: 901 }, 'full'],
  ['delete', kb, {}, ''],
  ['update', 'knowledgeBases/unset', { storageUsed: 1, storageLimit: GIB }, 'unset'],
  ['create', 'knowledgeBases/rival', { storageUsed: 1, storageLimit: 700 }, 'rival'],
  ['create', 'knowledgeBases/rival', { storageUsed: 1, storageLimit: GIB }, 'hired'],
  ['create', 'knowledgeBases/rival', { storageUsed: 1, storageLimit: 5 * GIB }, ''],
  ['create', 'knowledgeBases/rival', { storageUsed: 1 }, ''],
  ['update', kb, { storageLimit: 501 }, 'boss'],
  ['update', kb, { storageLimit: 0 }, 'boss'],
  ['update', kb, { storageLimit: -1 }, ''],
  ['update', kb, { storageLimit: 'much' }, ''],
  ['create', 'knowledgeBases/rival', { storageLimit: 5 * GIB }, 'boss'],
  // Branding
  ['get', `${kb}/branding/config`, {}, tenant],
  ['update', `${kb}/branding/config`, { name: 'x' }, managers],
  ['update', `${kb}/branding/config`, {}, publishers],
  ['create', 'knowledgeBases/rival/branding/config', {}, 'rival hired'],
  ['create', 'knowledgeBases/rival/branding/config', { name: 'x' }, 'rival'],
  // Categories
  ['list', `${kb}/categories`, {}, tenant],
  ['create', `${kb}/categories/new`, { name: 'x' }, `${managers} writer`],
  ['update', `${kb}/categories/billing`, { name: 'x' }, managers],
  ['update', `${kb}/categories/billing`, { name: 'Billing' }, `${managers} writer`],
  ['delete', `${kb}/categories/billing`, {}, managers],
  // Entries
  ['create', `${kb}/guides/new`, { uploadedBy: 'writer', sizeInBytes: 5 }, `${managers} writer`],
  ['create', `${kb}/guides/new`, { uploadedBy: 'writer', sizeInBytes: -5 }, ''],
  ['create', `${kb}/guides/new`, { uploadedBy: 'writer', sizeInBytes: NaN }, ''],
  ['get', `${kb}/guides/one`, {}, tenant],
  ['list', `${kb}/guides`, {}, `boss ${tenant}`],
  ['create', `${kb}/guides/new`, { uploadedBy: 'writer', views: 0 }, `${managers} writer`],
  ['create', `${kb}/guides/new`, { uploadedBy: 'writer', views: 9 }, managers],
  ['create', `${kb}/guides/new`, { uploadedBy: 'reader' }, managers],
  ['create', `${kb}/guides/new`, { uploadedBy: 'hired' }, managers],
  [
    'create',
    `${kb}/guides/new`,
    { uploadedBy: 'narrow', categoryId: 'billing' },
    `${managers} narrow`,
  ],
  ['create', `${kb}/guides/new`, { uploadedBy: 'narrow', categoryId: null }, managers],
  ['create', `${kb}/guides/new`, { uploadedBy: 'narrow' }, managers],
  ['update', `${kb}/guides/one`, { uploadedBy: 'narrow', title: 'x' }, `${managers} narrow`],
  ['update', `${kb}/guides/filed`, { uploadedBy: 'narrow', categoryId: null }, managers],
  ['create', `${kb}/guides/new`, { uploadedBy: 'narrow', categoryId: 'sales' }, managers],
  // An author's own guide may stay in a category that is closed to the author, and only there.
  ['update', `${kb}/guides/moved`, { title: 'x' }, `${managers} narrow`],
  ['update', `${kb}/guides/moved`, { categoryId: 'billing' }, `${managers} narrow`],
  ['update', `${kb}/guides/moved`, { categoryId: 'hr' }, managers],
  ['update', `${kb}/guides/moved`, { categoryId: null }, managers],
  ['update', `${kb}/guides/moved`, { uploadedBy: 'reader' }, managers],
  ['update', `${kb}/guides/closed`, { uploadedBy: 'narrow' }, managers],
  ['update', 'knowledgeBases/rival/guides/moved', { title: 'x' }, 'rival'],
  ['update', `${kb}/guides/one`, { title: 'x' }, `${managers} writer`],
  ['update', `${kb}/guides/one`, { views: 5 }, managers],
  ['delete', `${kb}/guides/one`, {}, publishers],
  // Questions to the portal's assistant
  ['list', `${kb}/queries`, {}, managers],
  ['create', `${kb}/queries/new`, {}, ''],
  ['update', `${kb}/queries/one`, { resolved: true }, ''],
  ['delete', `${kb}/queries/one`, {}, ''],
];

// Each expected string covers the whole cast, so a case also proves that users of other tenants,
// such as rival and hired, are kept out.
test.each(documentCases)('%s %s with %j: %s', (operation, path, data, allowed) => {
  expect(whoIsAllowed(everybody, stored, operation, path, data)).toBe(allowed);
});

/**
 * Built once and shared by the file cases; whatever differs between them is passed to authorize.
 */
const fileRules = new FileRules(parseRules(fileRulesText, 'storage.rules'), 'bucket');
/**
 * Files that count as present before the operation. Creating over old.jpg is refused to everyone,
 * while managers may replace favicon.png.
 */
const existingFiles = ['kb-public/admin/old.jpg', 'kb-public/admin/assets/favicon.png'];

// The content type is empty where nothing is uploaded. Listing a folder is denied even to those
// who may get a file in it by name.
test.each<[Operation, name: string, contentType: string, allowed: string]>([
  ['get', 'kb-public/admin/old.jpg', '', tenant],
  ['list', 'kb-public/admin', '', ''],
  ['list', 'kb-public/admin/assets', '', ''],
  ['create', 'kb-public/admin/new.jpg', 'image/jpeg', publishers],
  ['create', 'kb-public/admin/old.jpg', 'image/jpeg', ''],
  ['create', 'kb-public/admin/new.jpg', 'text/html', ''],
  ['create', 'kb-public/admin/assets/favicon.png', 'image/png', managers],
  ['create', 'kb-public/admin/assets/favicon.svg', 'image/svg+xml', ''],
  ['create', 'kb-public/writer/new.jpg', 'image/jpeg', ''],
  ['create', 'elsewhere/new.jpg', 'image/jpeg', ''],
  ['delete', 'kb-public/admin/old.jpg', '', ''],
])('files: %s %s %s: %s', (operation, name, contentType, allowed) => {
  // Undefined tells the rules that no file of this name exists yet, which is how new.jpg differs
  // from old.jpg.
  const before = existingFiles.includes(name) ? { contentType: 'image/png', size: 1 } : undefined;
  const who = everybody.filter((uid) => {
    const user = stored[`users/${uid}`];
    // The user nobody has no stored document, so the caller is undefined, as without a sign-in.
    // The user gone is a caller, but without claims, being disabled. For writer, the role 'user'
    // and createdBy 'admin' give the tenant 'admin', with canManageKB false and canPublishToKB
    // true by default. That is why writer may add files under kb-public/admin but not under
    // kb-public/writer.
    const caller = user && { uid, email: '', claims: customClaims(uid, toDocument(uid, user)) };
    try {
      // The result is not used: a refusal arrives as an exception, so reaching the next line means
      // that the operation is allowed.
      fileRules.authorize(caller, operation, name, before, { contentType, size: 1 });
      return true;
    } catch {
      return false;
    }
  });
  // The filter keeps the order of everybody, so the joined names can be compared with the groups
  // above.
  expect(who.join(' ')).toBe(allowed);
});
