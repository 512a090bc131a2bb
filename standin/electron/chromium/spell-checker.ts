// Chromium's spell checker cannot be queried from outside, so hunspell answers in its place.
import { execFile } from 'node:child_process';
import { appendFileSync, existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { promisify } from 'node:util';

/** The hunspell dictionary for each of Electron's language codes. */
export const dictionaries: Readonly<Record<string, string>> = {
  ca: 'ca_ES',
  'en-US': 'en_US',
  es: 'es_ES',
  'es-ES': 'es_ES',
  eu: 'eu_ES',
  gl: 'gl_ES',
};

const TIMEOUT_MS = 10_000;
const CORRECT = { misspelledWord: '', dictionarySuggestions: [] as string[] };

const addedWordsFile = (userData: string) => join(userData, 'added-words.txt');

export function addWord(userData: string, word: string): void {
  appendFileSync(addedWordsFile(userData), `${word}\n`);
}

function isAdded(userData: string, word: string): boolean {
  const file = addedWordsFile(userData);
  return existsSync(file) && readFileSync(file, 'utf8').split('\n').includes(word);
}

/** Returns the spelling fields of a `context-menu` event. A word is right if any language knows it. */
export async function checkSpelling(userData: string, languages: readonly string[], word: string) {
  if (!word || languages.length === 0 || isAdded(userData, word)) return CORRECT;
  try {
    const names = languages.map((language) => dictionaries[language]).join();
    const run = promisify(execFile)('hunspell', ['-a', '-i', 'utf-8', '-d', names], {
      timeout: TIMEOUT_MS,
    });
    // A missing program also fails the promise, which is where it is reported.
    run.child.stdin?.on('error', () => undefined);
    // "^" keeps the line from being read as a command.
    run.child.stdin?.end(`^${word}\n`);
    // A miss is "& word count offset: one, two" or, without suggestions, "# word offset".
    const miss = /^[&#] [^:\n]*(?:: (.*))?$/m.exec((await run).stdout);
    if (!miss) return CORRECT;
    return { misspelledWord: word, dictionarySuggestions: miss[1]?.split(', ') ?? [] };
  } catch (error) {
    console.error('No spelling suggestions: hunspell or its dictionary failed.', error);
    return CORRECT;
  }
}
