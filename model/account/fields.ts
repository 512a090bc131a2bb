/** Some members of a record, at any depth. Null clears a member, an absent one stays as it is. */
export type Change<Value> = Value extends readonly unknown[]
  ? Value
  : Value extends object
    ? { readonly [Member in keyof Value]?: Change<Value[Member]> | null }
    : Value;

/** The names that lead to a value inside a record. */
export type FieldPath = readonly string[];
export type Field = readonly [path: FieldPath, value: unknown];

/**
 * What a change sets, value by value, so that members which it does not name keep what is stored. A list or
 * an empty record is one value and replaces the stored one whole; absent members set nothing.
 */
export function fieldsOf(change: object, above: FieldPath = []): Field[] {
  return Object.entries(change).flatMap(([name, value]): Field[] => {
    const path = [...above, name];
    if (value === undefined) return [];
    if (isRecord(value) && Object.keys(value).length > 0) return fieldsOf(value, path);
    return [[path, removeUndefined(value)]];
  });
}

/** A copy of the record with the fields set. */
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
  const next = rest.length ? withField(isRecord(inner) ? inner : {}, rest, value) : value;
  return { ...record, [name]: next };
}

/** The record with what is stored laid over it, member by member; null leaves a member as it is. */
export function complete<Record extends object>(
  record: Record,
  stored: Change<NoInfer<Record>>,
): Record {
  const members = Object.entries(stored).flatMap(([name, value]): [string, unknown][] => {
    if (value === null || value === undefined) return [];
    const inner: unknown = Object.hasOwn(record, name) ? Reflect.get(record, name) : undefined;
    return [[name, isRecord(inner) && isRecord(value) ? complete(inner, value) : value]];
  });
  return { ...record, ...Object.fromEntries(members) };
}

/** A copy without absent members and entries, which the cloud refuses. Null stays. */
export function removeUndefined<Value>(value: Value): Value {
  if (Array.isArray(value))
    return value.filter((entry) => entry !== undefined).map(removeUndefined) as Value;
  if (!isRecord(value)) return value;
  const members = Object.entries(value).filter(([, member]) => member !== undefined);
  return Object.fromEntries(
    members.map(([name, member]) => [name, removeUndefined(member)]),
  ) as Value;
}

/**
 * The next value, made of the parts of the previous one that are equal. Whoever reads a part then sees whether it
 * changed by comparing references.
 */
export function keepEqual<Value>(previous: unknown, next: Value): Value {
  if (Object.is(previous, next)) return next;
  const lists = Array.isArray(previous) && Array.isArray(next);
  if (!lists && !(isRecord(previous) && isRecord(next))) return next;
  const before: object = previous;
  const members = Object.entries(next as object).map(([name, value]): [string, unknown] => [
    name,
    keepEqual(Object.hasOwn(before, name) ? Reflect.get(before, name) : undefined, value),
  ]);
  const same =
    Object.keys(before).length === members.length &&
    members.every(
      ([name, value]) => Object.hasOwn(before, name) && Reflect.get(before, name) === value,
    );
  if (same) return previous as Value;
  return (lists ? members.map(([, value]) => value) : Object.fromEntries(members)) as Value;
}

/** Not a list, and not an object that stands for one value, such as a time of the cloud. */
function isRecord(value: unknown): value is object {
  return (
    typeof value === 'object' && value !== null && Object.getPrototypeOf(value) === Object.prototype
  );
}
