import { fieldsOf } from './fields';
import type { Guide } from './guide';

/** Others, such as folder or favourite, are saved separately. */
const contentFields = fieldsOf('edit');

export function hasSameContent(one: Guide, other: Guide): boolean {
  return contentFields.every((field) => isEqual(one[field], other[field]));
}

/** Deep equality in which missing, `undefined` and `null` are equal. Blobs compare by reference. */
function isEqual(one: unknown, other: unknown): boolean {
  if (Object.is(one, other) || (one == null && other == null)) return true;
  if (!isRecord(one) || !isRecord(other)) return false;
  if (Array.isArray(one) && Array.isArray(other) && one.length !== other.length) return false;
  return Object.keys({ ...one, ...other }).every((name) =>
    isEqual(Reflect.get(one, name), Reflect.get(other, name)),
  );
}

function isRecord(value: unknown): value is object {
  return typeof value === 'object' && value !== null && !(value instanceof Blob);
}
