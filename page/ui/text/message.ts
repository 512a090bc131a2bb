import type { TextKey, TextValues, Translate } from '#locales/translate';
import { isolated } from '#model/line-breaks';
import { escapeMarkup } from '#model/markup';

declare const escaped: unique symbol;

/**
 * Dialog text. `strong`, `b`, `em` and `i` are rendered; all other markup is stripped. Only this
 * module can create one, which guarantees that user input is escaped.
 */
export type Message = string & { readonly [escaped]: true };

/** A message that shows exactly this text: `plain(error.message)`. */
export function plain(text: string): Message {
  return escapeMarkup(text) as Message;
}

/** Translates a key with escaped values: `message(t, 'tags.confirmDelete', tag)`. */
export function message(t: Translate, key: TextKey, ...values: TextValues): Message {
  return t(key, ...(values.map(escapeValue) as unknown as TextValues)) as Message;
}

function escapeValue(value: TextValues[number]): unknown {
  if (typeof value !== 'object') return isolated(escapeMarkup(String(value)));
  if (Array.isArray(value)) return value.map(escapeValue);
  return Object.fromEntries(
    Object.entries(value).map(([name, inner]) => [name, escapeValue(inner)]),
  );
}
