import type en from './en.json';

/** English defines the keys: a catalogue that lacks one does not compile. */
export type Catalogue = typeof en;

/** The dotted paths in `Node` that lead to a `Leaf`. */
type PathTo<Leaf, Node> = {
  [Name in keyof Node & string]: Node[Name] extends Leaf
    ? Name
    : Node[Name] extends string | readonly string[]
      ? never
      : `${Name}.${PathTo<Leaf, Node[Name]>}`;
}[keyof Node & string];

/** The key of a string, e.g. "common.save". */
export type TextKey = PathTo<string, Catalogue>;
/** The key of a list of strings. */
export type TextListKey = PathTo<readonly string[], Catalogue>;

type Value = string | number;
/** Placeholder values: arguments or one array for {0} and {1}, one object for {name}. */
export type TextValues =
  readonly Value[] | readonly [readonly Value[]] | readonly [Readonly<Record<string, Value>>];

/** Looks up the texts of one language. */
export interface Translate {
  (key: TextKey, ...values: TextValues): string;
  (key: TextListKey): readonly string[];
}

export function createTranslate(catalogue: Catalogue): Translate {
  function translate(key: TextKey, ...values: TextValues): string;
  function translate(key: TextListKey): readonly string[];
  function translate(key: TextKey | TextListKey, ...values: TextValues): unknown {
    const found = lookUp(catalogue, key);
    return typeof found === 'string' && values.length > 0 ? interpolate(found, values) : found;
  }
  return translate;
}

/** Falls back to the key itself, since keys from stored data may not exist. */
function lookUp(catalogue: Catalogue, key: string): unknown {
  let node: unknown = catalogue;
  for (const name of key.split('.')) {
    if (typeof node !== 'object' || node === null || !Object.hasOwn(node, name)) return key;
    node = Reflect.get(node, name);
  }
  return node;
}

/**
 * Replaces all placeholders in one pass, so that "{1}" or "$&" in a value is not expanded.
 * Placeholders without a value are left as they are.
 */
function interpolate(text: string, values: TextValues): string {
  const [first] = values;
  const source = values.length === 1 && typeof first === 'object' ? first : values;
  const placeholder = Array.isArray(source) ? /\{(\d+)\}/g : /\{(\w+)\}/g;
  return text.replace(placeholder, (match, name: string) =>
    Object.hasOwn(source, name) ? String(Reflect.get(source, name) ?? match) : match,
  );
}
