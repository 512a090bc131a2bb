import { isPlainObject } from '../json';

/** A deep partial update. `null` clears a field; an omitted field is left unchanged. */
export type Change<Value> = Value extends readonly unknown[]
  ? Value
  : Value extends object
    ? { readonly [Member in keyof Value]?: Change<Value[Member]> | null }
    : Value;

/** The keys leading to a nested value. */
export type FieldPath = readonly string[];
export type Field = readonly [path: FieldPath, value: unknown];

/**
 * Flattens a change into path/value pairs, so that omitted fields keep their stored value. Arrays
 * and empty objects are leaves and replace the stored value; `undefined` is skipped.
 */
export function fieldsOf(change: object, parentPath: FieldPath = []): Field[] {
  return Object.entries(change).flatMap(([name, value]): Field[] => {
    const path = [...parentPath, name];
    if (value === undefined) return [];
    if (isPlainObject(value) && Object.keys(value).length > 0) return fieldsOf(value, path);
    return [[path, removeUndefined(value)]];
  });
}

/** Returns a copy of the record with the fields set. */
export function withFields<Record extends object>(
  record: Record,
  fields: readonly Field[],
): Record {
  return fields.reduce((result, [path, value]) => withField(result, path, value), record);
}

function withField<Record extends object>(
  record: Record,
  [name, ...rest]: FieldPath,
  value: unknown,
): Record {
  if (name === undefined) return record;
  const inner: unknown = Object.hasOwn(record, name) ? Reflect.get(record, name) : undefined;
  const next = rest.length ? withField(isPlainObject(inner) ? inner : {}, rest, value) : value;
  return { ...record, [name]: next };
}

/** Returns only the fields of `next` that differ from `previous`: merging them leaves what others have changed. */
export function changeSince<Record extends object>(previous: Record, next: Record): Change<Record> {
  const before = new Map(fieldsOf(previous).map(([path, value]) => [path.join('.'), value]));
  const changed = fieldsOf(next).filter(([path, value]) => before.get(path.join('.')) !== value);
  return withFields<object>({}, changed) as Change<Record>;
}

/** Deep-merges `stored` into `record`, ignoring `null` and `undefined`. */
export function mergeWithDefaults<Record extends object>(
  record: Record,
  stored: Change<NoInfer<Record>>,
): Record {
  const members = Object.entries(stored).flatMap(([name, value]): [string, unknown][] => {
    if (value === null || value === undefined) return [];
    const inner: unknown = Object.hasOwn(record, name) ? Reflect.get(record, name) : undefined;
    return [
      [
        name,
        isPlainObject(inner) && isPlainObject(value) ? mergeWithDefaults(inner, value) : value,
      ],
    ];
  });
  return { ...record, ...Object.fromEntries(members) };
}

/** Returns a deep copy without `undefined`, which Firestore rejects. `null` is kept. */
export function removeUndefined<Value>(value: Value): Value {
  if (Array.isArray(value))
    return value.filter((entry) => entry !== undefined).map(removeUndefined) as Value;
  if (!isPlainObject(value)) return value;
  const members = Object.entries(value).filter(([, member]) => member !== undefined);
  return Object.fromEntries(
    members.map(([name, member]) => [name, removeUndefined(member)]),
  ) as Value;
}

/**
 * Structural sharing: returns `next`, reusing every deep-equal part of `previous`, so that changes
 * can be detected by comparing references.
 */
export function reuseEqualParts<Value>(previous: unknown, next: Value): Value {
  if (Object.is(previous, next)) return next;
  const lists = Array.isArray(previous) && Array.isArray(next);
  if (!lists && !(isPlainObject(previous) && isPlainObject(next))) return next;
  const before: object = previous;
  const members = Object.entries(next as object).map(([name, value]): [string, unknown] => [
    name,
    reuseEqualParts(Object.hasOwn(before, name) ? Reflect.get(before, name) : undefined, value),
  ]);
  const same =
    Object.keys(before).length === members.length &&
    members.every(
      ([name, value]) => Object.hasOwn(before, name) && Reflect.get(before, name) === value,
    );
  if (same) return previous as Value;
  return (lists ? members.map(([, value]) => value) : Object.fromEntries(members)) as Value;
}
