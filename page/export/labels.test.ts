/*
 * Checks that the export labels cover the offered content languages and fall back predictably, and
 * how titles become file names.
 */
import { expect, test } from 'vitest';
import { languageOptions } from '#model/guide/languages';
import { documentFileName, pageFileName } from './file-names';
import { EXPORT_TRANSLATIONS_BY_LANGUAGE, getExportTranslations } from './labels';

test('every content language has labels of its own', () => {
  const languages = languageOptions.map(({ value }) => value);
  expect(Object.keys(EXPORT_TRANSLATIONS_BY_LANGUAGE).toSorted()).toEqual(languages.toSorted());
});

// The lookup is case-sensitive, so "EN-us" misses English. "constructor" guards against finding a
// property that every object inherits.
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

// Here the colon and the space each become an underscore, whereas `documentFileName` drops the
// colon and joins a run of spaces into one.
test.each([
  ['Guía: paso 1', 'Gu_a__paso_1'],
  ['Счёт 1', 'Счёт_1'],
  ['保存/する', '保存_する'],
])('as a web page, "%s" is named "%s"', (title, name) => {
  expect(pageFileName(title, '')).toBe(name);
});
