/** The values of rule expressions, and their methods. */

export type RuleValue =
  | null
  | boolean
  | number
  | string
  | Date
  | DocumentPath
  | Bytes
  | Place
  | MapDifference
  | readonly RuleValue[]
  | RuleMap;

/**
 * The value type leaves out undefined, so `get` returning undefined means that the key is absent,
 * while a stored null counts as present. The comparisons and lookups below rely on this.
 */
export type RuleMap = ReadonlyMap<string, RuleValue>;

/** An evaluation error, which makes the condition deny access. */
export class RuleError extends Error {}

export class DocumentPath {
  constructor(readonly text: string) {}
}

/** Rules only compare bytes, and test for their type. */
export class Bytes {
  constructor(readonly base64: string) {}
}

export class Place {
  constructor(
    readonly latitude: number,
    readonly longitude: number,
  ) {}
}

/** `a.diff(b)`: the changes from `b` to `a`. */
class MapDifference {
  constructor(
    private readonly after: RuleMap,
    private readonly before: RuleMap,
  ) {}

  /**
   * These are arrow functions in fields because `methodsOf` spreads the object, and a spread
   * copies own properties but not prototype methods. They also keep `this` when called from the
   * copy.
   */
  readonly addedKeys = () => [...this.after.keys()].filter((key) => !this.before.has(key));
  readonly removedKeys = () => [...this.before.keys()].filter((key) => !this.after.has(key));
  readonly changedKeys = () =>
    [...this.after].filter(([key, value]) => this.isChanged(key, value)).map(([key]) => key);
  /**
   * The three lists cannot overlap, so no key appears twice. With {a: 1, b: 2} after and {b: 3, c:
   * 4} before, the result is a, c, b.
   */
  readonly affectedKeys = () => [...this.addedKeys(), ...this.removedKeys(), ...this.changedKeys()];

  private isChanged(key: string, value: RuleValue): boolean {
    // An added key has no old value and so does not count as changed, whereas a change from null
    // to 1 does.
    const old = this.before.get(key);
    return old !== undefined && !isEqual(value, old);
  }
}

export function isList(value: RuleValue): value is readonly RuleValue[] {
  return Array.isArray(value);
}

/**
 * Compares by content, at any depth. Values of different kinds reach the last line and are
 * unequal, as 1 and "1" are. Two `MapDifference` objects are equal only if they are the same
 * object.
 */
export function isEqual(a: RuleValue, b: RuleValue): boolean {
  // Order matters: [1, 2] differs from [2, 1]. The lengths are compared first, so the fallback to
  // null never stands in for a missing item.
  if (isList(a) && isList(b))
    return a.length === b.length && a.every((item, i) => isEqual(item, b[i] ?? null));
  if (a instanceof Map && b instanceof Map) return isEqualMap(a, b);
  if (a instanceof Date && b instanceof Date) return a.getTime() === b.getTime();
  if (a instanceof DocumentPath && b instanceof DocumentPath) return a.text === b.text;
  if (a instanceof Bytes && b instanceof Bytes) return a.base64 === b.base64;
  if (a instanceof Place && b instanceof Place)
    return a.latitude === b.latitude && a.longitude === b.longitude;
  return a === b;
}

/**
 * With equal sizes, finding each key of `a` in `b` rules out extra keys in `b`. The order of the
 * keys is irrelevant.
 */
function isEqualMap(a: RuleMap, b: RuleMap): boolean {
  return (
    a.size === b.size &&
    [...a].every(([key, value]) => {
      const other = b.get(key);
      // Without the check for undefined, a key that `b` lacks would be passed on as if it had a
      // value.
      return other !== undefined && isEqual(value, other);
    })
  );
}

export function contains(list: readonly RuleValue[], value: RuleValue): boolean {
  return list.some((item) => isEqual(item, value));
}

type Method = (...values: readonly RuleValue[]) => RuleValue;
type Methods = Readonly<Record<string, Method>>;

/**
 * The tests may overlap: 3 is both an int and a number, while 2.5 is only a number.
 */
const types: Readonly<Record<string, (value: RuleValue) => boolean>> = {
  string: (value) => typeof value === 'string',
  bool: (value) => typeof value === 'boolean',
  number: (value) => typeof value === 'number',
  int: Number.isInteger,
  list: isList,
  map: (value) => value instanceof Map,
  timestamp: (value) => value instanceof Date,
  path: (value) => value instanceof DocumentPath,
  bytes: (value) => value instanceof Bytes,
  latlng: (value) => value instanceof Place,
};

export function isOfType(value: RuleValue, type: string): boolean {
  // Looking only at own keys keeps inherited names such as "constructor" from passing as types.
  // `callMethod` does the same for methods.
  const test = Object.hasOwn(types, type) ? types[type] : undefined;
  if (!test) throw new RuleError(`There is no type "${type}".`);
  return test(value);
}

export function callMethod(
  object: RuleValue,
  name: string,
  values: readonly RuleValue[],
): RuleValue {
  const methods = methodsOf(object);
  const method = Object.hasOwn(methods, name) ? methods[name] : undefined;
  if (!method) throw new RuleError(`There is no method "${name}" here.`);
  // The number of values is not checked here. A missing one arrives as undefined, which `asText`
  // and `asList` reject with a RuleError.
  return method(...values);
}

function methodsOf(object: RuleValue): Methods {
  if (typeof object === 'string') return textMethods(object);
  if (isList(object)) return listMethods(object);
  if (object instanceof Map) return mapMethods(object);
  return object instanceof MapDifference ? { ...object } : {};
}

function textMethods(text: string): Methods {
  return {
    size: () => text.length,
    lower: () => text.toLowerCase(),
    upper: () => text.toUpperCase(),
    // The pattern must match the whole text. The group keeps alternatives inside both anchors:
    // without it, "a|b" would become "^a|b$" and accept "ax".
    matches: (pattern) => new RegExp(`^(?:${asText(pattern)})$`, 'u').test(text),
  };
}

function listMethods(list: readonly RuleValue[]): Methods {
  return {
    size: () => list.length,
    // An empty argument gives true here and false in `hasAny`.
    hasAll: (others) => asList(others).every((other) => contains(list, other)),
    hasAny: (others) => asList(others).some((other) => contains(list, other)),
    // Duplicates and unused candidates don't matter: [1, 1] has only [1, 2].
    hasOnly: (others) => list.every((item) => contains(asList(others), item)),
  };
}

function mapMethods(map: RuleMap): Methods {
  return {
    size: () => map.size,
    keys: () => [...map.keys()],
    get: (key, otherwise) => {
      const name = asText(key);
      // The default applies only to an absent key, so a stored null is returned as null.
      return map.has(name) ? memberOf(map, name) : (otherwise ?? null);
    },
    diff: (other) => {
      if (!(other instanceof Map)) throw new RuleError('Only maps have a difference.');
      return new MapDifference(map, other);
    },
  };
}

/**
 * Unlike the `get` method of maps, this fails for an absent key, and also for any object that is
 * not a map.
 */
export function memberOf(object: RuleValue | undefined, name: RuleValue): RuleValue {
  const value = object instanceof Map ? object.get(name) : undefined;
  if (value === undefined) throw new RuleError(`There is no member "${String(name)}".`);
  return value;
}

export function asText(value: RuleValue | undefined): string {
  if (typeof value !== 'string') throw new RuleError('A text is expected.');
  return value;
}

function asList(value: RuleValue | undefined): readonly RuleValue[] {
  if (value === undefined || !isList(value)) throw new RuleError('A list is expected.');
  return value;
}
