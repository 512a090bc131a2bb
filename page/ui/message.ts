declare const escaped: unique symbol;

/**
 * The text of a dialog. `strong`, `b`, `em` and `i` in it are emphasis, all other markup is dropped.
 * Only the functions of this file make one, so that a name in it always shows as it was typed.
 */
export type Message = string & { readonly [escaped]: true };

type Value = string | number;
type Values = readonly Value[] | readonly [Readonly<Record<string, Value>>];

const entities: Readonly<Record<string, string>> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
};

/** Makes text safe to stand in markup, between tags and in quoted attributes. */
export function escapeMarkup(text: string): string {
  return text.replace(/[&<>"']/g, (sign) => entities[sign] ?? sign);
}

/** A message that shows exactly this text: `plain(error.message)`. */
export function plain(text: string): Message {
  return escapeMarkup(text) as Message;
}

/** A message from the catalogue, with values put in: `message(t, 'tags.confirmDelete', tag)`. */
export function message<Key>(
  t: (key: Key, ...values: Values) => string,
  key: Key,
  ...values: Values
): Message {
  return t(key, ...(values.map(escapeValue) as unknown as Values)) as Message;
}

function escapeValue(value: Value | Readonly<Record<string, Value>>) {
  if (typeof value !== 'object') return escapeMarkup(String(value));
  return Object.fromEntries(
    Object.entries(value).map(([name, inner]) => [name, escapeMarkup(String(inner))]),
  );
}
