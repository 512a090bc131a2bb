/*
 * Evaluates the filters of a query against a document and derives facts from them without one.
 * Matching walks the tree of composite filters down to single comparisons, which are looked up by
 * operator in two tables of tests. The other two functions walk the same tree to find the fields
 * that determine the sort order and those fixed to one value.
 */
import { ServiceError } from '../service-error';
import { compareValues, equalValues, itemsOf, numberOf, rank, type Value } from './values';

interface FieldReference {
  readonly fieldPath: string;
}

export type Filter =
  | {
      readonly compositeFilter: { readonly op: 'AND' | 'OR'; readonly filters?: readonly Filter[] };
    }
  | { readonly unaryFilter: { readonly op: string; readonly field: FieldReference } }
  | {
      readonly fieldFilter: {
        readonly op: string;
        readonly field: FieldReference;
        readonly value: Value;
      };
    };

type Test = (value: Value, wanted: Value) => boolean;

const isNull: Test = (value) => 'nullValue' in value;
const isNaN: Test = (value) => Number.isNaN(numberOf(value));
/** Range comparisons only match values of the same type. */
const ordered =
  (test: (order: number) => boolean): Test =>
  (value, wanted) =>
    rank(value) === rank(wanted) && test(compareValues(value, wanted));
const isAmong: Test = (value, wanted) => itemsOf(wanted).some((item) => equalValues(value, item));

const unaryTests: Readonly<Record<string, Test>> = {
  IS_NULL: isNull,
  // A missing field does not count as "not null" either, because `matchesFilter` rejects it before
  // any test runs.
  IS_NOT_NULL: (value, wanted) => !isNull(value, wanted),
  IS_NAN: isNaN,
  IS_NOT_NAN: (value, wanted) => !isNull(value, wanted) && !isNaN(value, wanted),
};

const fieldTests: Readonly<Record<string, Test>> = {
  EQUAL: equalValues,
  // Null never matches a negative filter, even when the wanted value is something else.
  NOT_EQUAL: (value, wanted) => !isNull(value, wanted) && !equalValues(value, wanted),
  LESS_THAN: ordered((order) => order < 0),
  LESS_THAN_OR_EQUAL: ordered((order) => order <= 0),
  GREATER_THAN: ordered((order) => order > 0),
  GREATER_THAN_OR_EQUAL: ordered((order) => order >= 0),
  IN: isAmong,
  NOT_IN: (value, wanted) => !isNull(value, wanted) && !isAmong(value, wanted),
  // The arguments are swapped: here the document holds the list, and the wanted value is looked up
  // in it.
  ARRAY_CONTAINS: (value, wanted) => isAmong(wanted, value),
  ARRAY_CONTAINS_ANY: (value, wanted) => itemsOf(value).some((item) => isAmong(item, wanted)),
};

/** Whether a document matches a filter; `read` returns its fields. */
export function matchesFilter(
  filter: Filter,
  read: (fieldPath: string) => Value | undefined,
): boolean {
  if ('compositeFilter' in filter) {
    const { op, filters = [] } = filter.compositeFilter;
    return op === 'OR'
      ? filters.some((part) => matchesFilter(part, read))
      : filters.every((part) => matchesFilter(part, read));
  }
  const unary = 'unaryFilter' in filter;
  const { op, field } = unary ? filter.unaryFilter : filter.fieldFilter;
  const test = (unary ? unaryTests : fieldTests)[op];
  if (!test) throw new ServiceError('INVALID_ARGUMENT', `Unknown operator: ${op}`);
  const value = read(field.fieldPath);
  // Unary tests have no wanted value, so they get the field's own value in its place, which they
  // ignore.
  return value !== undefined && test(value, unary ? value : filter.fieldFilter.value);
}

/** Returns the fields in inequality filters, by which the result is implicitly sorted. */
export function inequalityFields(filter: Filter | undefined): readonly string[] {
  if (!filter || 'unaryFilter' in filter) return [];
  // A range such as `time >= 3` and `time < 5` yields "time" twice, so callers must expect
  // duplicates.
  if ('compositeFilter' in filter)
    return (filter.compositeFilter.filters ?? []).flatMap(inequalityFields);
  const { op, field } = filter.fieldFilter;
  // NOT covers both NOT_EQUAL and NOT_IN.
  return /LESS|GREATER|NOT/.test(op) ? [field.fieldPath] : [];
}

/** Returns the fields that a filter pins to one value, with those values. */
export function pinnedFields(filter: Filter | undefined): readonly [string, Value][] {
  if (!filter || 'unaryFilter' in filter) return [];
  if ('compositeFilter' in filter) {
    const { op, filters = [] } = filter.compositeFilter;
    // Every part of an AND must hold, so `a == 1` and `b == 2` pin both fields. An OR of `a == 1`
    // and `a == 2` pins nothing, unless it has just one part.
    return op === 'AND' || filters.length === 1 ? filters.flatMap(pinnedFields) : [];
  }
  const { op, field, value } = filter.fieldFilter;
  return op === 'EQUAL' ? [[field.fieldPath, value]] : [];
}
