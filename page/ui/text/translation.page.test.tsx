/*
 * Tests that components and plain calls read the same current language, and that the last choice
 * wins over a slower load.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { currentTranslation, languageLoaded, setLanguage, useTranslation } from './translation';

function Sample() {
  const { t, lang } = useTranslation();
  return (
    <p>
      {lang} {t('common.export')}
    </p>
  );
}

test('components and functions follow the language; an unknown code falls back to the OS', async () => {
  const system = currentTranslation().lang;
  const screen = await render(<Sample />);
  setLanguage('eu');
  await expect.element(screen.getByText(/^eu /)).toBeVisible();
  expect(currentTranslation().lang).toBe('eu');
  setLanguage('xx');
  await expect.element(screen.getByText(new RegExp(`^${system} `))).toBeVisible();
});

test('a language that loads slowly does not replace one that was set after it', async () => {
  setLanguage('gl');
  setLanguage('en');
  await languageLoaded();
  expect(currentTranslation().lang).toBe('en');
  // `en` needs no load, so the wait above was for `gl`. Its texts are kept by now, and this second
  // choice applies at once.
  setLanguage('gl');
  expect(currentTranslation().lang).toBe('gl');
});
