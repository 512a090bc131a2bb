import type { TextKey, TextValues, Translate } from '#locales/translate';
import { escapeMarkup } from '#model/markup';

declare const escaped: unique symbol;

/**
 * The text of a dialog. `strong`, `b`, `em` and `i` in it are emphasis, all other markup is dropped.
 * Only the functions of this file make one, so that a name in it always shows as it was typed.
 */
export type Message = string & { readonly [escaped]: true };

/** A message that shows exactly this text: `plain(error.message)`. */
export function plain(text: string): Message {
  return escapeMarkup(text) as Message;
}

/** A text of the catalogue with values put in: `message(t, 'tags.confirmDelete', tag)`. */
export function message(t: Translate, key: TextKey, ...values: TextValues): Message {
  return t(key, ...(values.map(escapeValue) as unknown as TextValues)) as Message;
}

function escapeValue(value: TextValues[number]): unknown {
  if (typeof value !== 'object') return escapeMarkup(String(value));
  if (Array.isArray(value)) return value.map(escapeValue);
  return Object.fromEntries(
    Object.entries(value).map(([name, inner]) => [name, escapeValue(inner)]),
  );
}
