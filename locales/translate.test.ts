/*
 * Runs the translator on the real English catalogue, so rewording one of the entries used here
 * means changing the expected text too. The table covers filling placeholders; the later tests
 * cover looking up keys and choosing a language from a system locale.
 */
import { expect, test } from 'vitest';
import { getInitialLang } from './languages';
import { english as translate } from './load-language';
import type { TextKey, TextValues } from './translate';

/**
 * `values` is spread into the call: [3, 10] passes two arguments, [[3, 10]] a single array. With
 * an array as the source only numeric placeholders are matched, so {count} survives [['a']].
 */
const cases: [why: string, key: TextKey, values: TextValues, text: string][] = [
  ['fills by position', 'recorder.stepOfTotal', [3, 10], 'Step 3 of 10'],
  ['keeps a placeholder without a value', 'recorder.stepOfTotal', [3], 'Step 3 of {1}'],
  ['fills from one list', 'recorder.stepOfTotal', [[3, 10]], 'Step 3 of 10'],
  ['fills from one object', 'notifications.minutesAgo', [{ count: 5 }], '5m ago'],
  ['keeps a name that the object lacks', 'notifications.minutesAgo', [{}], '{count}m ago'],
  ['takes own members only', 'notifications.minutesAgo', [['a']], '{count}m ago'],
  ['fills with an empty text', 'notifications.importErrorTitle', [''], 'Error importing: '],
  ['ignores values without a place', 'common.edit', ['Editar'], 'Edit'],
  [
    'leaves values as typed',
    'notifications.importProgress',
    ['{1}', "$& $' {2}", '<b>'],
    "Importing file {1} of $& $' {2}: <b>",
  ],
];

test.each(cases)('%s', (_why, key, values, text) => {
  expect(translate(key, ...values)).toBe(text);
});

test('an unknown key is returned unchanged', () => {
  // Lookup gives up at the first name that is not an own member of an object: "common.save" is
  // already a string, and `constructor` is only inherited.
  const unknown = ['common.none', 'none', 'common.save.more', 'common.constructor', ''];
  for (const key of unknown) expect(translate(key as TextKey, 'x')).toBe(key);
  // @ts-expect-error a wrong key does not compile
  translate('common.none');
});

test('the key of a list or section returns all of it', () => {
  const examples = translate('aiStepGenerator.examples');
  expect(examples[0]).toBe('Operation manual for backing up Linux machines');
  // The cast is needed because `TextKey` admits only paths that end at a string, not sections.
  expect(translate('pdfImport' as TextKey)).toMatchObject({ title: 'Import PDF' });
});

test('the initial language follows the system locale', () => {
  const tags = ['es-MX', 'EU-es', 'gl', 'ca-AD', 'en-US', 'fr-FR', '', undefined];
  expect(tags.map(getInitialLang)).toEqual(['es', 'eu', 'gl', 'ca', 'en', 'en', 'en', 'en']);
});
