/** Document values in their JSON wire format: their types, ordering and equality. */

export type Value =
  | { readonly nullValue: null }
  | { readonly booleanValue: boolean }
  | { readonly integerValue: string }
  | { readonly doubleValue: number | 'NaN' | 'Infinity' | '-Infinity' }
  | { readonly timestampValue: string }
  | { readonly stringValue: string }
  | { readonly bytesValue: string }
  | { readonly referenceValue: string }
  | { readonly geoPointValue: { readonly latitude?: number; readonly longitude?: number } }
  | { readonly arrayValue: { readonly values?: readonly Value[] } }
  | { readonly mapValue: { readonly fields?: Fields } };

export type Fields = Readonly<Record<string, Value>>;

/** Values of different types sort in this order; integers and doubles rank the same. */
export function rank(value: Value): number {
  if ('nullValue' in value) return 0;
  if ('booleanValue' in value) return 1;
  if ('integerValue' in value || 'doubleValue' in value) return 2;
  if ('timestampValue' in value) return 3;
  if ('stringValue' in value) return 4;
  if ('bytesValue' in value) return 5;
  if ('referenceValue' in value) return 6;
  if ('geoPointValue' in value) return 7;
  if ('arrayValue' in value) return 8;
  return 9;
}

/** Returns a value's number, or undefined for other types. */
export function numberOf(value: Value): number | undefined {
  if ('integerValue' in value) return Number(value.integerValue);
  // Converts the strings "NaN", "Infinity" and "-Infinity" to the matching numbers.
  if ('doubleValue' in value) return Number(value.doubleValue);
  return undefined;
}

/** The sum is an integer if both are. */
export function addNumbers(a: Value, b: Value): Value {
  // A value that is no number counts as 0. Integers 2 and 3 give integer 5; integer 2 and double
  // 0.5 give double 2.5.
  const sum = (numberOf(a) ?? 0) + (numberOf(b) ?? 0);
  if ('integerValue' in a && 'integerValue' in b) return { integerValue: String(sum) };
  return { doubleValue: sum };
}

/**
 * An array without `values` is empty; so is the result for any other type.
 */
export function itemsOf(value: Value | undefined): readonly Value[] {
  return value && 'arrayValue' in value ? (value.arrayValue.values ?? []) : [];
}

/**
 * Unlike `itemsOf`, this lets callers tell an empty map, `{}`, from a value that is no map,
 * undefined.
 */
export function fieldsOf(value: Value | undefined): Fields | undefined {
  return value && 'mapValue' in value ? (value.mapValue.fields ?? {}) : undefined;
}

/** Compares strings by code point, unlike JavaScript's default UTF-16 order. */
export function compareStrings(a: string, b: string): number {
  const length = Math.min(a.length, b.length);
  for (let i = 0; i < length; i++) {
    const [x, y] = [a.charCodeAt(i), b.charCodeAt(i)];
    // The first differing unit decides. If there is none, the shorter string comes first.
    if (x !== y) return codePointOrder(x) - codePointOrder(y);
  }
  return a.length - b.length;
}

/** Sorts surrogates, which encode the highest code points, after all other code units. */
function codePointOrder(unit: number): number {
  if (unit < 0xd800) return unit;
  // An emoji's first unit 0xD83D becomes 0xF83D, while 0xFF5E becomes 0xF75E, so the emoji sorts
  // later although its raw unit is smaller.
  return unit < 0xe000 ? unit + 0x2000 : unit - 0x800;
}

/**
 * The first unequal pair decides; if one list is the start of the other, the shorter comes first.
 */
function compareLists<Item>(
  a: readonly Item[],
  b: readonly Item[],
  compareItems: (x: Item, y: Item) => number,
): number {
  for (const [i, x] of a.entries()) {
    const y = b[i];
    if (y === undefined) return 1;
    const order = compareItems(x, y);
    if (order !== 0) return order;
  }
  return a.length - b.length;
}

function compareNumbers(a: number, b: number): number {
  // NaN sorts before other numbers and equals itself. Without this line, both comparisons below
  // would be false and NaN would seem equal to everything.
  if (Number.isNaN(a) || Number.isNaN(b)) return Number(Number.isNaN(b)) - Number(Number.isNaN(a));
  return a < b ? -1 : Number(a > b);
}

/** Pads the fraction of "2026-01-02T03:04:05.123456Z" so that timestamps sort as strings. */
function sortableTime(time: string): string {
  // Times ending in "05Z" and "05.000Z" both end in "05.000000000" and so compare as equal.
  const [seconds = '', fraction = ''] = time.replace(/Z$/, '').split('.');
  return `${seconds}.${fraction.padEnd(9, '0')}`;
}

/**
 * Returns a negative number, zero or a positive number. Numbers are handled first, so that integer
 * 1 equals double 1 despite their different keys.
 */
export function compareValues(a: Value, b: Value): number {
  const [x, y] = [numberOf(a), numberOf(b)];
  if (x !== undefined && y !== undefined) return compareNumbers(x, y);
  if ('booleanValue' in a && 'booleanValue' in b)
    return Number(a.booleanValue) - Number(b.booleanValue);
  if ('timestampValue' in a && 'timestampValue' in b)
    return compareStrings(sortableTime(a.timestampValue), sortableTime(b.timestampValue));
  if ('stringValue' in a && 'stringValue' in b) return compareStrings(a.stringValue, b.stringValue);
  // Decoded first, because the characters of base64 do not sort like the bytes they encode.
  if ('bytesValue' in a && 'bytesValue' in b)
    return Buffer.compare(Buffer.from(a.bytesValue, 'base64'), Buffer.from(b.bytesValue, 'base64'));
  // Compares segment by segment, which puts "a/b" before "a-b/c". As whole strings they would sort
  // the other way, since "-" precedes "/".
  if ('referenceValue' in a && 'referenceValue' in b)
    return compareLists(a.referenceValue.split('/'), b.referenceValue.split('/'), compareStrings);
  if ('geoPointValue' in a && 'geoPointValue' in b) {
    const [p, q] = [a.geoPointValue, b.geoPointValue];
    // Longitude matters only when the latitudes are equal. A missing coordinate counts as 0.
    return (p.latitude ?? 0) - (q.latitude ?? 0) || (p.longitude ?? 0) - (q.longitude ?? 0);
  }
  if ('arrayValue' in a && 'arrayValue' in b)
    return compareLists(itemsOf(a), itemsOf(b), compareValues);
  if ('mapValue' in a && 'mapValue' in b)
    return compareLists(sortedEntries(a), sortedEntries(b), compareEntries);
  // Reached by two nulls, which are equal, and by different types: a string against a boolean
  // gives 4 - 1 = 3.
  return rank(a) - rank(b);
}

/**
 * Sorting makes the comparison independent of the order in which a map's fields were written.
 */
function sortedEntries(value: Value): [string, Value][] {
  return Object.entries(fieldsOf(value) ?? {}).toSorted(([a], [b]) => compareStrings(a, b));
}

function compareEntries(a: [string, Value], b: [string, Value]): number {
  // The name outweighs the value: `{a: 2}` sorts before `{b: 1}`.
  return compareStrings(a[0], b[0]) || compareValues(a[1], b[1]);
}

/**
 * Equality follows the sort order, so NaN equals NaN, and integer 1 equals double 1.
 */
export function equalValues(a: Value, b: Value): boolean {
  return compareValues(a, b) === 0;
}
