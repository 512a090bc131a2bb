/*
 * Follows a user's settings from the stored document to the values in effect: defaults fill the
 * gaps, a change is flattened to field paths and applied, and an active template overrides layout,
 * logo and colours. The functions get their input as arguments, so a fixed clock and locale,
 * shared through `moment` and `read`, are all the setup there is.
 */
import { expect, test } from 'vitest';
import { defaultSettingsForLoggedOutUser, effectiveSettings } from './effective-settings';
import { fieldsOf, reuseEqualParts, withFields } from './fields';
import { DEFAULT_LAYOUT_SETTINGS, mergeLayoutSettings } from './layout';
import type { ExportTemplate } from './template';
import { createDefaultSettings, readUserDocument, tenantOf, type UserChange } from './user';

const moment = { now: new Date('2026-01-02T03:04:05Z'), locale: 'en-GB' };
const read = (stored: UserChange) => readUserDocument('u1', stored, moment);

test('a new account takes the system language, falling back to Spanish', () => {
  // An unsupported or missing locale gives Spanish for an account, whereas `getInitialLang` gives
  // English for the same input.
  const tags = ['en-GB', 'ca', 'GL-es', 'eu-ES', 'es-MX', 'fr-FR', undefined];
  const languages = tags.map(
    (locale) => createDefaultSettings({ id: '', email: '', name: '' }, { ...moment, locale }).lang,
  );
  expect(languages).toEqual(['en', 'ca', 'gl', 'eu', 'es', 'es', 'es']);
});

test('a stored document is deep-merged with the defaults', () => {
  // An empty name is replaced by the email address, and stays empty when there is no address
  // either.
  expect(read({ email: 'ann@firm.example', name: '' }).name).toBe('ann@firm.example');
  expect(read({}).name).toBe('');
  expect(read({}).aiAssistantQueryLimit).toBe(1000);
  expect(read({ ftpSettings: { host: 'h' } }).ftpSettings).toEqual({
    host: 'h',
    port: 21,
    username: '',
    pass: '',
    remotePath: '/',
  });
  // A stored `null` counts as unset, and the id passed to the reader wins over the one inside the
  // document.
  expect(read({ theme: null, layoutSettings: {}, id: 'other' })).toMatchObject({
    id: 'u1',
    theme: 'system',
    layoutSettings: DEFAULT_LAYOUT_SETTINGS,
  });
});

test.each(['theme', 'libraryViewMode', 'librarySortBy', 'librarySortDirection'] as const)(
  'an empty %s reads as its default',
  (name) => {
    expect(read({ [name]: '' })[name]).toBe(read({})[name]);
  },
);

test('a stored layout gets defaults, and image alignment is not carried over', () => {
  const background = { templateId: 3, color: '#112233', opacity: 40 };
  // Merging works member by member: the header's left part stores only type and value, so its font
  // size and colour come from the defaults.
  const merged = mergeLayoutSettings(
    {
      fontFamily: '',
      header: { left: { type: 'text', value: 'ACME' } },
      coverPage: { logoMaxWidth: 50, backgroundTemplateConfig: background },
      contentImageAlignment: 'center',
    },
    DEFAULT_LAYOUT_SETTINGS,
  );
  expect(merged).toEqual({
    ...DEFAULT_LAYOUT_SETTINGS,
    header: {
      ...DEFAULT_LAYOUT_SETTINGS.header,
      left: { type: 'text', value: 'ACME', fontSize: 10, color: '#333333' },
    },
    coverPage: {
      ...DEFAULT_LAYOUT_SETTINGS.coverPage,
      logoMaxWidth: 50,
      backgroundTemplateConfig: background,
    },
  });
});

test('a change is flattened to only the fields it sets', () => {
  // `sharepointSettings` holds nothing but `undefined` and so yields no field, while the empty
  // `youtubeSettings` is itself a value and yields one.
  const change = {
    theme: 'dark',
    logo: null,
    phoneNumber: undefined,
    ftpSettings: { host: 'new', publicUrl: undefined },
    sharepointSettings: { siteUrl: undefined },
    allowedKBCategories: ['a', undefined],
    youtubeSettings: {},
  };
  const fields = fieldsOf(change);
  expect(fields).toEqual([
    [['theme'], 'dark'],
    [['logo'], null],
    [['ftpSettings', 'host'], 'new'],
    [['allowedKBCategories'], ['a']],
    [['youtubeSettings'], {}],
  ]);
  const before = { ftpSettings: { host: 'old', port: 2121 }, youtubeSettings: { userName: 'Ann' } };
  // The path ends at `host`, so port 2121 survives. The empty object replaces the whole of
  // `youtubeSettings`, so `userName` goes.
  expect(withFields(before, fields)).toEqual({
    theme: 'dark',
    logo: null,
    ftpSettings: { host: 'new', port: 2121 },
    allowedKBCategories: ['a'],
    youtubeSettings: {},
  });
  // Each level along a path is copied, which leaves the original record untouched.
  expect(before.ftpSettings.host).toBe('old');
});

test('a user belongs to their creator’s tenant', () => {
  expect(tenantOf({ id: 'u', role: 'user', createdBy: 'boss' })).toBe('boss');
  expect(tenantOf({ id: 'u', role: 'user' })).toBe('u');
  // An admin is their own tenant, even when someone else created the account.
  expect(tenantOf({ id: 'u', role: 'admin', createdBy: 'boss' })).toBe('u');
});

test('an active template styles documents, and the app unless it opts out', () => {
  // The layout members sit directly on the template, because `effectiveSettings` uses the template
  // itself as `layoutSettings`.
  const template: ExportTemplate = {
    ...DEFAULT_LAYOUT_SETTINGS,
    id: 't',
    name: 'Blue',
    logo: null,
    primaryColor: '#ff0000',
    createdAt: '',
    modifiedAt: '',
  };
  const user = read({ primaryColor: '#00aa00', logo: 'data:own', activeTemplateId: 't' });
  const look = (...lists: [ExportTemplate[], ExportTemplate[]]) => {
    const { primaryColor, documentPrimaryColor, logo } = effectiveSettings(user, ...lists);
    return [primaryColor, documentPrimaryColor, logo];
  };
  // The active id "t" is in neither list, as after a deletion, so the user's own look stays.
  expect(look([], [])).toEqual(['#00aa00', '#00aa00', 'data:own']);
  expect(look([], [template])).toEqual(['#ff0000', '#ff0000', null]);
  const quiet = { ...template, applyPrimaryColorToApp: false };
  // Both lists contain id "t" and the first list is searched first, so `quiet` wins. Opting out
  // gives the UI the default colour, not the user's #00aa00, while documents keep the template's
  // red.
  expect(look([quiet], [template])).toEqual(['#1a73e8', '#ff0000', null]);
  expect(effectiveSettings(defaultSettingsForLoggedOutUser, [], [])).toMatchObject({
    name: 'Guest',
    role: 'user',
    lang: 'es',
    layoutSettings: { coverPage: { logoMaxWidth: 60 } },
  });
});

test('unchanged parts of a value keep their references', () => {
  // Dropping `gone` and changing the second list item forces a new outer object and a new list,
  // yet the equal parts inside them must still be the old references.
  const before = { look: { color: 'red' }, list: [{ id: 1 }, { id: 2 }], gone: 1 };
  const after = { look: { color: 'red' }, list: [{ id: 1 }, { id: 3 }] };
  const kept = reuseEqualParts(before, after);
  expect(kept).toEqual(after);
  expect(kept.look).toBe(before.look);
  expect(kept.list[0]).toBe(before.list[0]);
  // The clone shares no references, so getting `before` back shows that equality is judged by
  // content.
  expect(reuseEqualParts(before, structuredClone(before))).toBe(before);
  // The one remaining entry matches, so only the comparison of lengths stops the longer old list
  // from being returned.
  expect(reuseEqualParts([1, 2], [1])).toEqual([1]);
  expect(reuseEqualParts({ a: undefined }, { b: undefined })).toEqual({ b: undefined });
});
