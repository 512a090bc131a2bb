// Not in locales/, which pages import too and which is therefore type-checked without Node types.
import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { languages, type Language } from '#locales/languages';
import { textsOf } from '#locales/testing/texts-of';

const dictionaries: Readonly<Record<Language, { name: string; debianPackage: string }>> = {
  en: { name: 'en_US', debianPackage: 'hunspell-en-us' },
  es: { name: 'es_ES', debianPackage: 'hunspell-es' },
  ca: { name: 'ca_ES', debianPackage: 'hunspell-ca' },
  gl: { name: 'gl_ES', debianPackage: 'hunspell-gl' },
  eu: { name: 'eu_ES', debianPackage: 'hunspell-eu' },
};

const inLocales = (file: string) => new URL(`../locales/${file}`, import.meta.url);
const english = proseOf('en');

/**
 * The texts of a catalogue without placeholders, tags, addresses and file names, and without quotes
 * and the elided article of Catalan ("l'ID"), since its dictionary takes "'" for a letter, as the
 * Galician one does with "." and ",".
 */
function proseOf(language: Language): Map<string, string> {
  const texts = textsOf(JSON.parse(readFileSync(inLocales(`${language}.json`), 'utf8')));
  const noProse = /\{+\w+\}+|<\/?\w+>|\S*(?:\/\S*\/|\.\w)\S*|(?<!\p{L})[dl]?'|['.,](?!\p{L})/gu;
  return new Map([...texts].map(([key, text]) => [key, text.replaceAll(noProse, ' ')]));
}

/** Valid words that the dictionary lacks, one per line. */
function allowedWords(language: Language): Set<string> {
  const file = inLocales(`spelling/${language}.txt`);
  return new Set(existsSync(file) ? readFileSync(file, 'utf8').toLowerCase().split('\n') : []);
}

/** "PDF", "MP4", "3s". */
const isAcronym = (word: string) => /\d/.test(word) || word === word.toUpperCase();

function wordsNotIn({ name, debianPackage }: (typeof dictionaries)[Language], text: string) {
  const run = spawnSync('hunspell', ['-i', 'utf-8', '-d', name, '-l'], {
    input: text,
    encoding: 'utf8',
  });
  if (run.status !== 0)
    throw new Error(`Install the Debian packages hunspell and ${debianPackage}.`, {
      cause: run.error ?? run.stderr,
    });
  return new Set(run.stdout.split('\n').filter(Boolean));
}

test.each(languages)('the texts in "%s" have no typos', (language) => {
  const prose = proseOf(language);
  const allowed = allowedWords(language);
  const unknown = [...wordsNotIn(dictionaries[language], [...prose.values()].join('\n'))].filter(
    (word) => !isAcronym(word) && !allowed.has(word.toLowerCase()),
  );
  const wrong = unknown.flatMap((word) => {
    const whole = new RegExp(`(?<!\\p{L})${word}(?!\\p{L})`, 'u');
    // A foreign word that the English text has too is a name or a term.
    const isTerm = (key: string) => language !== 'en' && whole.test(english.get(key) ?? '');
    return [...prose]
      .filter(([key, text]) => whole.test(text) && !isTerm(key))
      .map(([key]) => `${word} (${key})`);
  });
  expect(wrong).toEqual([]);
});
