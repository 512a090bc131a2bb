/*
 * Works out what a single write does to a document, without storing anything itself. It names the
 * document, checks the precondition against the stored one, and computes the new fields. Masked or
 * full replacement comes first and the transforms run on its outcome, so a transform sees the
 * values that the same write has just set.
 */
import { ServiceError } from '../service-error';
import type { Document } from './document';
import { fieldAt, parseFieldPath, withField } from './field-path';
import {
  addNumbers,
  compareValues,
  equalValues,
  itemsOf,
  numberOf,
  type Fields,
  type Value,
} from './values';
import { toTimestamp, toVersion } from './versions';

/** One write of a commit, as it comes over the wire. */
export interface Write {
  readonly update?: { readonly name: string; readonly fields?: Fields };
  readonly delete?: string;
  /** Only checks the precondition. */
  readonly verify?: string;
  /** If set, only these fields change; those missing from `update` are removed. */
  readonly updateMask?: { readonly fieldPaths?: readonly string[] };
  readonly updateTransforms?: readonly FieldTransform[];
  readonly currentDocument?: { readonly exists?: boolean; readonly updateTime?: string };
}

interface ValueList {
  readonly values?: readonly Value[];
}

interface FieldTransform {
  readonly fieldPath: string;
  readonly setToServerValue?: 'REQUEST_TIME';
  readonly appendMissingElements?: ValueList;
  readonly removeAllFromArray?: ValueList;
  readonly increment?: Value;
  readonly maximum?: Value;
  readonly minimum?: Value;
}

export function nameIn(write: Write): string {
  // The first of the three that is present wins, and an empty name is refused like a missing one.
  const name = write.update?.name ?? write.delete ?? write.verify;
  if (!name) throw new ServiceError('INVALID_ARGUMENT', 'A write names no document.');
  return name;
}

export function checkPrecondition(
  { currentDocument }: Write,
  old: Document | undefined,
  name: string,
) {
  if (currentDocument?.exists === true && !old)
    throw new ServiceError('NOT_FOUND', `No document to update: ${name}`);
  if (currentDocument?.exists === false && old)
    throw new ServiceError('ALREADY_EXISTS', `Document already exists: ${name}`);
  const base = currentDocument?.updateTime;
  // A missing document has no update time, so it fails this check just as an outdated one does.
  if (base !== undefined && old?.updated !== toVersion(base))
    throw new ServiceError(
      'FAILED_PRECONDITION',
      'The stored version does not match the required base version.',
    );
}

/** Returns the fields after a write, and the results of its transforms in order. */
export function applyWrite(
  write: Write,
  old: Fields,
  version: number,
): { fields: Fields; transformResults: readonly Value[] } {
  const given = write.update?.fields ?? {};
  // Without a mask the given fields replace the whole document. With one, the old fields are the
  // base, and an empty mask leaves them as they are.
  let fields = write.updateMask ? old : given;
  for (const fieldPath of write.updateMask?.fieldPaths ?? []) {
    const path = parseFieldPath(fieldPath);
    fields = withField(fields, path, fieldAt(given, path));
  }
  // Each transform reads the fields its predecessors left: two increments of 1 on a stored 5
  // report 6 and then 7.
  const transformResults = (write.updateTransforms ?? []).map((transform) => {
    const path = parseFieldPath(transform.fieldPath);
    const value = transformed(transform, fieldAt(fields, path), version);
    fields = withField(fields, path, value);
    // Changes to a list report null in place of the new list, which keeps one result per
    // transform.
    const isListChange = transform.appendMissingElements ?? transform.removeAllFromArray;
    return isListChange ? { nullValue: null } : value;
  });
  return { fields, transformResults };
}

function transformed(transform: FieldTransform, old: Value | undefined, version: number): Value {
  const { appendMissingElements, removeAllFromArray, increment, maximum, minimum } = transform;
  if (transform.setToServerValue) return { timestampValue: toTimestamp(toMilliseconds(version)) };
  if (appendMissingElements) {
    const values = [...itemsOf(old)];
    // Checking against the growing list also drops duplicates among the new elements: appending 2
    // and 2 to [1] gives [1, 2].
    for (const value of appendMissingElements.values ?? [])
      if (!values.some((other) => equalValues(other, value))) values.push(value);
    return { arrayValue: { values } };
  }
  if (removeAllFromArray) {
    const removed = removeAllFromArray.values ?? [];
    const values = itemsOf(old).filter((value) => !removed.some((r) => equalValues(r, value)));
    return { arrayValue: { values } };
  }
  const operand = increment ?? maximum ?? minimum;
  if (!operand) throw new ServiceError('INVALID_ARGUMENT', 'Unknown field transform.');
  // A missing or non-numeric old value gives way to the operand, so an increment of 3 on a text
  // stores 3.
  if (!old || numberOf(old) === undefined) return operand;
  if (increment) return addNumbers(old, increment);
  // With 5 stored, a maximum of 8 gives 8 and a minimum of 8 keeps 5.
  const isOldLess = compareValues(old, operand) < 0;
  const takesOperand = maximum ? isOldLess : !isOldLess;
  return takesOperand ? operand : old;
}

/** Server timestamps have millisecond precision, like the clients' clocks. */
function toMilliseconds(version: number): number {
  // A version of 1234567 becomes 1234000.
  return Math.floor(version / 1000) * 1000;
}
