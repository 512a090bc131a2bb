import { expect, test } from 'vitest';
import { languageOptions } from '#model/guide/languages';
import { documentFileName } from './file-names';
import { EXPORT_TRANSLATIONS_BY_LANGUAGE, getExportTranslations } from './labels';

test('every content language has labels of its own', () => {
  const languages = languageOptions.map(({ value }) => value);
  expect(Object.keys(EXPORT_TRANSLATIONS_BY_LANGUAGE).toSorted()).toEqual(languages.toSorted());
});

test.each([
  ['de-DE', 'Inhaltsverzeichnis'],
  ['en', 'Index'],
  ['zh-TW', '目录'],
  ['nl-NL', 'Índice'],
  ['EN-us', 'Índice'],
  ['constructor', 'Índice'],
])('%s falls back to its language, then to Spanish', (locale, index) => {
  expect(getExportTranslations(locale).index).toBe(index);
});

test('a file name keeps accents and loses what a path could misread', () => {
  expect(documentFileName('Guía:  paso 1/2 <"a"|b?*\\>', '.pdf')).toBe('Guía_paso_12_ab.pdf');
});
