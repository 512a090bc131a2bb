/*
 * Parses field paths and uses them to read or replace values inside nested maps. Both operations
 * recurse one name at a time, and a replacement copies the maps along the path, leaving the
 * original fields unchanged.
 */
import { ServiceError } from '../service-error';
import { fieldsOf, type Fields, type Value } from './values';

/** Splits "a.`b.c`.d" into "a", "b.c" and "d". */
export function parseFieldPath(path: string): readonly string[] {
  const names = [...path.matchAll(/`((?:[^`\\]|\\.)*)`|[^.`]+/g)].map(
    ([plain, quoted]) => quoted?.replaceAll(/\\(.)/g, '$1') ?? plain,
  );
  if (names.length === 0)
    throw new ServiceError('INVALID_ARGUMENT', `Invalid field path: "${path}"`);
  return names;
}

export function fieldAt(fields: Fields, path: readonly string[]): Value | undefined {
  const [name = '', ...rest] = path;
  // Looks at own properties only, so that a field called "constructor" is not found on every
  // object.
  const value = Object.hasOwn(fields, name) ? fields[name] : undefined;
  if (rest.length === 0) return value;
  const inner = fieldsOf(value);
  return inner && fieldAt(inner, rest);
}

/** Returns a copy with a field set, or removed if the value is undefined. */
export function withField(
  fields: Fields,
  path: readonly string[],
  value: Value | undefined,
): Fields {
  const [name = '', ...rest] = path;
  const { [name]: old, ...others } = fields;
  if (rest.length === 0) return value === undefined ? others : { ...others, [name]: value };
  const inner = fieldsOf(old);
  // There is nothing to remove, so no empty maps are created on the way.
  if (!inner && value === undefined) return fields;
  // A value that is not a map gives way to one: setting "a.b" to 2 where `a` is 1 leaves `a` as a
  // map with `b`.
  return { ...others, [name]: { mapValue: { fields: withField(inner ?? {}, rest, value) } } };
}
