/*
 * Adds up a document's size from its path, field names and values, and throws if it is too large
 * or uses a reserved field name. The field and value functions call each other, so nested maps
 * count in full and their names are checked too.
 */
import { ServiceError } from '../service-error';
import type { Document } from './document';
import { fieldsOf, itemsOf, type Fields, type Value } from './values';

/**
 * A document of exactly this size still passes.
 */
const maxDocumentSize = 1_048_576;

/**
 * Counts UTF-8 bytes rather than characters: "é" takes 2 + 1 = 3.
 */
const sizeOfText = (text: string) => Buffer.byteLength(text) + 1;
const sum = (sizes: readonly number[]) => sizes.reduce((total, size) => total + size, 0);

/** Throws for documents that a real project would reject, using the service's documented size calculation. */
export function checkDocument({ path, fields }: Document): void {
  // "users/u1" without fields takes (5 + 1) + (2 + 1) + 16 + 0 + 32 = 57 bytes.
  const size = sum(path.split('/').map(sizeOfText)) + 16 + sizeOfFields(fields) + 32;
  if (size > maxDocumentSize)
    throw new ServiceError(
      'INVALID_ARGUMENT',
      `Document "${path}" cannot be written because its size (${size} bytes) exceeds the maximum allowed size of ${maxDocumentSize} bytes.`,
    );
}

function sizeOfFields(fields: Fields): number {
  return sum(
    Object.entries(fields).map(([name, value]) => {
      if (/^__.*__$/.test(name))
        throw new ServiceError('INVALID_ARGUMENT', `The field name "${name}" is reserved.`);
      return sizeOfText(name) + sizeOfValue(value);
    }),
  );
}

function sizeOfValue(value: Value): number {
  if ('nullValue' in value || 'booleanValue' in value) return 1;
  if ('stringValue' in value) return sizeOfText(value.stringValue);
  // Counts the decoded bytes, so "AAAA" takes 3.
  if ('bytesValue' in value) return Buffer.byteLength(value.bytesValue, 'base64');
  if ('referenceValue' in value) return sizeOfText(value.referenceValue);
  if ('geoPointValue' in value) return 16;
  if ('arrayValue' in value) return sum(itemsOf(value).map(sizeOfValue));
  if ('mapValue' in value) return sizeOfFields(fieldsOf(value) ?? {});
  // Integers, doubles and timestamps end up here.
  return 8;
}
