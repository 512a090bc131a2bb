const WEB_ADDRESS = /^(https?:\/\/|www\.)?[\w-]+(\.[\w-]+)+\.?(:\d+)?(\/\S*)?$/i;
const ALLOWED_SCHEME = /^(https?:\/\/|mailto:)/i;

/** Prefixes "https://" unless the address has an allowed scheme, which also disarms `javascript:`. */
export function withScheme(address: string): string {
  return ALLOWED_SCHEME.test(address) ? address : `https://${address}`;
}

/** Returns the address to offer for the selected text, or "" if it does not look like one. */
export function suggestAddress(selectedText: string): string {
  const text = selectedText.trim();
  return WEB_ADDRESS.test(text) ? withScheme(text) : '';
}
