/*
 * Checks that values are escaped when they are put into a text, while the text's own markup stays.
 * The local `t` does the filling in, so escaping can come only from `message` and `plain`.
 */
import { expect, test } from 'vitest';
import { message, plain } from './message';

const texts = {
  overwrite: 'Overwrite <strong>{0}</strong>?',
  moved: '{guide} moved to {folder}',
} as const;

function t(key: keyof typeof texts, ...values: readonly unknown[]) {
  const [first] = values;
  // An object as first value fills placeholders by name; otherwise {0} takes the first value.
  const named = typeof first === 'object' ? (first as Record<string, string>) : undefined;
  return texts[key].replace(/\{(\w+)\}/g, (_, name: string) =>
    String(named ? named[name] : values[Number(name)]),
  );
}

test('values never become markup, the catalogue text keeps its own', () => {
  expect(message(t, 'overwrite', '<img src=x onerror=alert(1)> & co')).toBe(
    'Overwrite <strong>&lt;img src=x onerror=alert(1)&gt; &amp; co</strong>?',
  );
  expect(message(t, 'moved', { guide: '<b>A</b>', folder: '"F"' })).toBe(
    '&lt;b&gt;A&lt;/b&gt; moved to &quot;F&quot;',
  );
  expect(plain('5 < 6')).toBe('5 &lt; 6');
});
