/** Signs that instructions often hold and that Roboto lacks. Leaving them out would make "S" of "⌘S". */

const MODIFIER_KEYS: Partial<Record<string, string>> = {
  '⌘': 'Cmd',
  '⇧': 'Shift',
  '⌥': 'Option',
  '⌃': 'Ctrl',
};
const SIGNS: Partial<Record<string, string>> = {
  '→': '->',
  '➔': '->',
  '➜': '->',
  '➡': '->',
  '←': '<-',
  '⇒': '=>',
  '▶': '>',
  '►': '>',
  '▸': '>',
  '↑': '^',
  '↓': 'v',
  '✓': '√',
  '✔': '√',
  '✕': '×',
  '✖': '×',
  '✗': '×',
  '⋮': '…',
  '⋯': '…',
  '‑': '-',
  '↵': 'Enter',
  '⏎': 'Enter',
  '⇥': 'Tab',
  '⌫': 'Backspace',
};

/** What to print for a character that the fonts lack: itself, if no other text will do. */
export function substituteFor(character: string, next = ''): string {
  const modifier = MODIFIER_KEYS[character];
  if (!modifier) return /^\s$/.test(character) ? ' ' : (SIGNS[character] ?? character);
  const isCombined = /[\p{L}\p{N}]/u.test(next) || next in MODIFIER_KEYS || next in SIGNS;
  return isCombined ? `${modifier}+` : modifier;
}
