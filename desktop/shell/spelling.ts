import { type BrowserWindow, session } from 'electron';
import { handle, send } from './bridge';
import { log, messageOf } from './log';

/** The code itself where it is available, else the first language with the same base. */
export function spellingLanguage(code: string, available: readonly string[]): string | undefined {
  const [base = code] = code.split('-');
  return available.find((one) => one === code) ?? available.find((one) => one.startsWith(base));
}

export function answerSpelling(): void {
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

/** Tells a window's page what was clicked with the right button; the page draws the menu itself. */
export function sendSpelling(window: BrowserWindow): void {
  const { webContents } = window;
  webContents.on('context-menu', (_event, { misspelledWord, dictionarySuggestions, x, y }) => {
    // The shell counts in pixels of the window, the page in its own.
    const zoom = webContents.getZoomFactor();
    send('onSpellcheckData', window, {
      misspelledWord,
      suggestions: dictionarySuggestions,
      x: x / zoom,
      y: y / zoom,
    });
  });
}
