import { type BrowserWindow, session } from 'electron';
import { messageOf } from '#model/errors';
import { handle, send } from './bridge';
import { log } from './log';

/** Returns the exact locale if available, else the first one with the same base language. */
export function spellingLanguage(code: string, available: readonly string[]): string | undefined {
  const [base = code] = code.split('-');
  return available.find((one) => one === code) ?? available.find((one) => one.startsWith(base));
}

export function registerSpellingHandlers(): void {
  const { defaultSession } = session;
  handle('setSpellCheckLanguage', (code) => {
    if (!code) return;
    try {
      const available = defaultSession.availableSpellCheckerLanguages;
      const language = spellingLanguage(code, available);
      if (language) defaultSession.setSpellCheckerLanguages([language]);
      log(
        language
          ? `Spellcheck language set to: ${language}`
          : `Spellcheck language '${code}' not available. Available: ${available.join(', ')}`,
      );
    } catch (error) {
      log(`Error setting spellcheck language: ${messageOf(error)}`);
    }
  });
  handle('addWordToDictionary', (word) => {
    defaultSession.addWordToSpellCheckerDictionary(word);
  });
}

/** Forwards spellcheck data for a right click to the page, which renders the context menu itself. */
export function forwardSpellcheckData(window: BrowserWindow): void {
  const { webContents } = window;
  webContents.on('context-menu', (_event, { misspelledWord, dictionarySuggestions, x, y }) => {
    // Electron reports window pixels; the page needs CSS pixels.
    const zoom = webContents.getZoomFactor();
    send('onSpellcheckData', window, {
      misspelledWord,
      suggestions: dictionarySuggestions,
      x: x / zoom,
      y: y / zoom,
    });
  });
}
