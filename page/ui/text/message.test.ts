import { expect, test } from 'vitest';
import { english as t } from '#locales/load-language';
import { message, plain } from './message';

test('interpolated values are escaped and keep their direction, catalogue markup is kept', () => {
  const attack = '<img src=x onerror=alert(1)> & co';
  const shown = '&lt;img src=x onerror=alert(1)&gt; &amp; co';
  expect(message(t, 'deployConfig.confirmMessage', attack)).toContain(`<strong>${shown}</strong>`);
  expect(message(t, 'auth.errorGenericEmail', { provider: attack })).toContain(shown);
  expect(message(t, 'deployConfig.confirmMessage', [attack])).toContain(shown);
  expect(message(t, 'deployConfig.confirmMessage', 'حفظ PDF')).toContain('\u2068حفظ PDF\u2069');
  expect(plain('5 < 6')).toBe('5 &lt; 6');
});
