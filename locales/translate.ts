import type { Language } from './languages';
import ca from './ca.json';
import en from './en.json';
import es from './es.json';
import eu from './eu.json';
import gl from './gl.json';

/** English says which texts there are: a catalogue that lacks one does not compile. */
type Catalogue = typeof en;

const catalogues: Readonly<Record<Language, Catalogue>> = { ca, en, es, eu, gl };

/** The dotted paths in `Node` that lead to a `Leaf`. */
type PathTo<Leaf, Node> = {
  [Name in keyof Node & string]: Node[Name] extends Leaf
    ? Name
    : Node[Name] extends string | readonly string[]
      ? never
      : `${Name}.${PathTo<Leaf, Node[Name]>}`;
}[keyof Node & string];

/** Names one text: "common.save". */
export type TextKey = PathTo<string, Catalogue>;
/** Names a list of texts. */
export type TextListKey = PathTo<readonly string[], Catalogue>;

type Value = string | number;
/** What fills the placeholders: {0} and {1} by position or from one list, {name} from one object. */
export type TextValues =
  readonly Value[] | readonly [readonly Value[]] | readonly [Readonly<Record<string, Value>>];

/** The look-up in one language. */
export interface Translate {
  (key: TextKey, ...values: TextValues): string;
  (key: TextListKey): readonly string[];
}

export function translate(language: Language, key: TextKey, ...values: TextValues): string;
export function translate(language: Language, key: TextListKey): readonly string[];
export function translate(
  language: Language,
  key: TextKey | TextListKey,
  ...values: TextValues
): unknown {
  const found = find(catalogues[language], key);
  return typeof found === 'string' && values.length > 0 ? fill(found, values) : found;
}

/** What the key leads to, or the key itself: keys that come from stored data may name nothing. */
function find(catalogue: Catalogue, key: string): unknown {
  let node: unknown = catalogue;
  for (const name of key.split('.')) {
    if (typeof node !== 'object' || node === null || !Object.hasOwn(node, name)) return key;
    node = Reflect.get(node, name);
  }
  return node;
}

/**
 * Fills all placeholders in one pass, so that a value which holds "{1}" or "$&" stays as typed. A
 * placeholder without a value stays too.
 */
function fill(text: string, values: TextValues): string {
  const [first] = values;
  const source = values.length === 1 && typeof first === 'object' ? first : values;
  const placeholder = Array.isArray(source) ? /\{(\d+)\}/g : /\{(\w+)\}/g;
  return text.replace(placeholder, (whole, name: string) =>
    Object.hasOwn(source, name) ? String(Reflect.get(source, name) ?? whole) : whole,
  );
}
