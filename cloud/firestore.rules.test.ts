/*
 * Checks the access rules for user documents, templates, sign-on settings and logs by trying
 * operations against one fixed set of stored documents. The first table runs each operation for
 * the whole cast of users and compares the names that got through with the names expected, so one
 * allowed too many fails just like one too few. The second table starts from a document that one
 * user may create, then puts a value of a wrong type into one field at a time and expects a
 * refusal. Both go through whoIsAllowed, and both depend on the roles and links between users in
 * the stored documents.
 */
import { expect, test } from 'vitest';
import { userFormOf } from '#model/admin/accounts';
import { type Case, type Data, whoIsAllowed } from './server/testing/rule-cases';

/**
 * A complete self-registration that the rules accept from the user 'new'. The cases spread it and
 * override one part, so that a refusal can be put down to that part: with aiAssistantQueryLimit
 * 1000 it passes, with 9999 it is denied to everyone. A change that made this base invalid would
 * leave those denials proving nothing.
 */
const registration: Data = {
  id: 'new',
  role: 'admin',
  isDisabled: false,
  isApproved: true,
  canCreateKBCategories: true,
  allowedKBCategories: [],
  aiAssistantQueryLimit: 1000,
  aiAssistantQueriesUsed: 0,
};

/**
 * The relations between these users decide the expected names. The admin 'admin' created ana, ben,
 * gone and odd; rival is an admin without users of its own; shut is a disabled admin whose user
 * kept is still enabled. The users 'new' and 'nobody' have no document here, and 'users/new' has
 * to stay absent for the create cases to be creates. The record odd holds a map as its name and a
 * list as its company, to show what can still be changed when stored values have the wrong type.
 */
const stored: Readonly<Record<string, Data>> = {
  'users/boss': { id: 'boss', role: 'superadmin', kbStorageLimit: 1 },
  'users/admin': { id: 'admin', role: 'admin', aiAssistantQueryLimit: 1000 },
  'users/ana': { id: 'ana', role: 'user', createdBy: 'admin', isDisabled: false, name: 'Ana' },
  'users/ben': { id: 'ben', role: 'user', createdBy: 'admin' },
  'users/gone': { id: 'gone', role: 'user', createdBy: 'admin', isDisabled: true },
  'users/rival': { id: 'rival', role: 'admin', aiAssistantQueriesUsed: 900 },
  'users/odd': { id: 'odd', role: 'user', createdBy: 'admin', name: { x: 1 }, company: [7] },
  'users/shut': { id: 'shut', role: 'admin', isDisabled: true },
  'users/kept': { id: 'kept', role: 'user', createdBy: 'shut' },
  'users/admin/templates/shared': { isShared: true },
  'users/admin/templates/own': { isShared: false },
  'users/ana/templates/own': { isShared: true },
  'ssoConfig/example.org': {},
  'usageLogs/one': { userId: 'ana', adminId: 'admin' },
  'access_logs/one': { userId: 'ana' },
};

/** Each case lists everyone who is allowed; everyone else must be denied. */
const everybody = 'boss admin ana ben odd gone rival shut kept new nobody'.split(' ');

/**
 * Returns a different value of the same type for booleans, numbers, arrays and strings, so that a
 * refusal comes from the lack of a right and not from a type check: false gives true, 1000 gives
 * 1001. An array gives ['a'] whatever it held, so a default of ['a'] would come back unchanged.
 * Null or any other object falls through to the last line and becomes a string.
 */
function otherThan(value: unknown): unknown {
  if (typeof value === 'boolean') return !value;
  if (typeof value === 'number') return value + 1;
  return Array.isArray(value) ? ['a'] : `not ${value}`;
}

/** Each right of the administrator's form, with a value other than its default. */
const rights = Object.entries(userFormOf({}))
  .filter(([name]) => name !== 'name')
  .map(([name, value]): Data => ({ [name]: otherThan(value) }));

/**
 * A valid log entry of ana, whose role and username agree with her stored document. The cases vary
 * one field of it: her email address or an empty username also pass, while 'The boss' or the role
 * 'admin' is refused. The type table below uses it as its accepted base too.
 */
const access: Data = { userId: 'ana', email: 'ana@example.org', role: 'user', username: 'Ana' };

/**
 * Each entry holds the operation, the path, the data and the names allowed; an empty string means
 * that no one is. Data is the content for a create, the changed fields for an update and the
 * filter for a list: admin may list users by createdBy 'admin', but a filter on role is open to
 * boss alone. The names must keep the order of everybody, because the strings are compared whole.
 * Values can matter as much as fields: ana may set her query limit to 1000 with 0 used, but 1001,
 * or 1 used, takes boss or admin.
 */
const cases: Case[] = [
  // User documents
  ['get', 'users/ana', {}, 'boss admin ana'],
  ['get', 'users/gone', {}, 'boss admin gone'],
  ['get', 'users/new', {}, 'boss admin rival new'],
  ['get', 'users/kept', {}, 'boss kept'],
  ['get', 'users/admin', {}, 'boss admin'],
  ['list', 'users', {}, 'boss'],
  ['list', 'users', { createdBy: 'admin' }, 'boss admin'],
  ['list', 'users', { createdBy: 'ana' }, 'boss'],
  ['list', 'users', { role: 'admin' }, 'boss'],
  ['create', 'users/new', registration, 'new'],
  ['create', 'users/new', { id: 'new', role: 'admin', name: 'N', kbStorageUsed: 5 }, 'new'],
  ['create', 'users/new', { ...registration, id: 'other' }, ''],
  ['create', 'users/new', { ...registration, role: 'superadmin' }, ''],
  ['create', 'users/new', { ...registration, role: 'user' }, ''],
  ['create', 'users/new', { id: 'new' }, ''],
  ['create', 'users/new', { ...registration, createdBy: 'admin' }, ''],
  ...[
    ...rights,
    { isDisabled: true },
    { isApproved: false },
    { kbStorageLimit: 1e12 },
    { aiAssistantQueryLimit: 9999 },
    { aiAssistantQueriesUsed: -9999 },
  ].map((right): Case => ['create', 'users/new', { ...registration, ...right }, '']),
  ['create', 'users/new', { id: 'new', role: 'user', createdBy: 'admin' }, 'admin'],
  ['create', 'users/new', { id: 'new', role: 'user', createdBy: 'boss' }, 'boss'],
  ['create', 'users/new', { id: 'new', role: 'user', createdBy: 'ana' }, ''],
  ['create', 'users/new', { id: 'new', role: 'user', createdBy: 'shut' }, ''],
  ['create', 'users/new', { id: 'new', role: 'admin', createdBy: 'admin' }, ''],
  ['update', 'users/ana', { name: 'Anna', kbStorageUsed: 7 }, 'boss admin ana'],
  ['update', 'users/gone', { name: 'G' }, 'boss admin'],
  ['update', 'users/ana', { role: 'admin' }, ''],
  ['update', 'users/ana', { createdBy: 'rival' }, ''],
  ['update', 'users/ana', { id: 'ben' }, ''],
  ['update', 'users/admin', { role: 'superadmin' }, ''],
  ...[...rights, { isDisabled: true }, { isApproved: true }, { kbStorageLimit: 5 }].map(
    (right): Case => ['update', 'users/ana', right, 'boss admin'],
  ),
  ['update', 'users/boss', { kbStorageLimit: 5 }, ''],
  [
    'update',
    'users/ana',
    { aiAssistantQueryLimit: 1000, aiAssistantQueriesUsed: 0 },
    'boss admin ana',
  ],
  ['update', 'users/ana', { aiAssistantQueryLimit: 1001 }, 'boss admin'],
  ['update', 'users/ana', { aiAssistantQueriesUsed: 1 }, 'boss admin'],
  ['update', 'users/admin', { aiAssistantQueryLimit: 2000 }, 'boss'],
  ['update', 'users/admin', { aiAssistantQueriesUsed: 0 }, 'boss admin'],
  ['update', 'users/rival', { aiAssistantQueriesUsed: 0 }, 'boss'],
  // A record that is bad already can still be changed.
  ['update', 'users/odd', { isDisabled: true }, 'boss admin'],
  ['update', 'users/odd', { name: 'Odd' }, 'boss admin odd'],
  ['update', 'users/odd', { name: { x: 2 } }, ''],
  ['delete', 'users/ana', {}, 'admin'],
  ['delete', 'users/admin', {}, ''],
  // Export templates
  ['get', 'users/admin/templates/shared', {}, 'admin ana ben odd'],
  ['get', 'users/admin/templates/own', {}, 'admin'],
  ['get', 'users/ana/templates/own', {}, 'ana'],
  ['list', 'users/admin/templates', {}, 'admin'],
  ['list', 'users/admin/templates', { isShared: true }, 'admin ana ben odd'],
  ['list', 'users/admin/templates', { isGlobalDefault: true }, 'admin'],
  ['create', 'users/admin/templates/new', {}, 'admin'],
  ['update', 'users/admin/templates/shared', { name: 'x' }, 'admin'],
  ['delete', 'users/admin/templates/shared', {}, 'admin'],
  ['create', 'users/shut/templates/new', {}, ''],
  // Single sign-on
  ['update', 'users/admin', { samlConfig: { enabled: true } }, ''],
  ['update', 'users/ana', { samlConfig: { enabled: true } }, ''],
  ['create', 'users/new', { ...registration, samlConfig: { enabled: true } }, ''],
  ['get', 'ssoConfig/example.org', {}, everybody.join(' ')],
  ['list', 'ssoConfig', {}, ''],
  ['create', 'ssoConfig/new.org', {}, ''],
  // Logs
  ['create', 'usageLogs/new', { userId: 'ana', adminId: 'admin' }, 'ana'],
  ['create', 'usageLogs/new', { userId: 'admin', adminId: 'admin' }, 'admin'],
  ['create', 'usageLogs/new', { userId: 'ana', adminId: 'rival' }, ''],
  ['create', 'usageLogs/new', { userId: 'gone', adminId: 'admin' }, ''],
  ['create', 'access_logs/new', { userId: 'ana', email: 'ana@example.org' }, 'ana'],
  ['create', 'access_logs/new', { ...access, timestamp: '2025-01-02T03:04:05.678Z' }, 'ana'],
  ['create', 'access_logs/new', { ...access, username: '' }, 'ana'],
  ['create', 'access_logs/new', { ...access, username: 'ana@example.org' }, 'ana'],
  ['create', 'access_logs/new', { ...access, username: 'The boss' }, ''],
  ['create', 'access_logs/new', { ...access, role: 'admin' }, ''],
  ['create', 'access_logs/new', { userId: 'odd', email: 'odd@example.org' }, 'odd'],
  [
    'create',
    'access_logs/new',
    { userId: 'odd', email: 'odd@example.org', username: { x: 1 } },
    '',
  ],
  ...['yesterday', '2025-01-02', 5, new Date()].map((timestamp): Case => [
    'create',
    'access_logs/new',
    { ...access, timestamp },
    '',
  ]),
  ['create', 'access_logs/new', { userId: 'ana', email: 'boss@example.org' }, ''],
  ['create', 'access_logs/new', { userId: 'new', email: 'new@example.org' }, ''],
  ...['usageLogs', 'access_logs'].flatMap((log): Case[] => [
    ['get', `${log}/one`, {}, 'boss'],
    ['list', log, {}, 'boss'],
    ['update', `${log}/one`, { action: 'x' }, ''],
    ['delete', `${log}/one`, {}, ''],
  ]),
  // Everything else
  ['create', 'other/new', {}, ''],
];

// The title shows the operation, path, data and expected names, which is what tells apart the many
// cases on the same path.
test.each(cases)('%s %s with %j: %s', (operation, path, data, allowed) => {
  expect(whoIsAllowed(everybody, stored, operation, path, data)).toBe(allowed);
});

/** A value of each type. */
const values = {
  text: 'x',
  number: 5,
  bool: true,
  list: ['x'],
  map: { x: 1 },
  time: new Date(0),
  bytes: new Uint8Array([7]),
};
/**
 * Maps a type to the names of the fields that must have it, separated by spaces. The keys come
 * from values, so a type without a sample value there does not compile.
 */
type Types = Readonly<Partial<Record<keyof typeof values, string>>>;

/** What others read, by type. The writer may leave a field out, but give it no value of another type. */
test.each<[who: string, path: string, written: Data, types: Types]>([
  [
    'admin',
    'users/new',
    { id: 'new', role: 'user', createdBy: 'admin' },
    {
      text: 'name email phoneNumber company registeredAt lang theme primaryColor',
      bool: 'isDisabled isApproved canManageKB canPublishToKB canCreateKBCategories',
      list: 'allowedKBCategories',
      number: 'kbStorageLimit kbStorageUsed aiAssistantQueryLimit aiAssistantQueriesUsed',
    },
  ],
  [
    'admin',
    'users/admin/templates/new',
    {},
    {
      text: 'id name logo primaryColor createdAt modifiedAt fontFamily contentImageAlignment',
      map: 'header footer coverPage',
      bool: 'applyPrimaryColorToApp isShared isGlobalDefault',
    },
  ],
  [
    'ana',
    'usageLogs/new',
    { userId: 'ana', adminId: 'admin' },
    { text: 'userId adminId action guideId guideTitle', time: 'timestamp' },
  ],
  ['ana', 'access_logs/new', access, { text: 'userId email role username version timestamp' }],
  [
    'admin',
    'knowledgeBases/admin',
    { storageUsed: 5, storageLimit: 1024 ** 3 },
    { number: 'storageUsed storageLimit', text: 'updatedAt' },
  ],
  [
    'admin',
    'knowledgeBases/admin/branding/config',
    {},
    {
      text:
        'logo primaryColor name kbTitle kbFavicon layoutMode defaultTheme kbTemplateId noResultContactUrl ' +
        'noAnswerText noAnswerButtonText welcomeMessage chatWindowTitle assistantTheme',
      bool: 'isPrivate hideAiAssistant',
      map: 'assistantButtonConfig',
    },
  ],
  ['ana', 'knowledgeBases/admin/categories/new', {}, { text: 'name parentId' }],
  [
    'ana',
    'knowledgeBases/admin/guides/new',
    { uploadedBy: 'ana' },
    {
      text:
        'id title htmlContent categoryId subcategoryId createdAt modifiedAt language uploadedBy ' +
        'uploadedByName',
      bool: 'isUnlisted kbExcludeFromAI',
      number: 'sizeInBytes views helpfulVotes totalVotes',
    },
  ],
])('%s writes %s, but no field of a wrong type', (who, path, written, types) => {
  // With a single user to try, the result equals that user's name exactly when the write is
  // allowed.
  const isAllowed = (data: Data) => whoIsAllowed([who], stored, 'create', path, data) === who;
  // The unchanged document has to pass first. If it were refused for some other reason, each
  // variant below would be refused as well, and the empty list would look like success.
  expect(isAllowed(written)).toBe(true);
  // Tries each field with the sample values of the six other types and keeps the combinations that
  // were let through. If name, a text field, accepted 5, the list would hold 'name: number'. The
  // field's own type is skipped because a sample such as 'x' may break a rule about content, as it
  // would for the timestamp of an access log.
  const accepted = Object.entries(types).flatMap(([type, names]) =>
    names.split(' ').flatMap((name) =>
      Object.entries(values)
        .filter(([other, value]) => other !== type && isAllowed({ ...written, [name]: value }))
        .map(([other]) => `${name}: ${other}`),
    ),
  );
  // Comparing the whole list makes a failure show each wrongly accepted field and type together,
  // not just the first.
  expect(accepted).toEqual([]);
});
