/*
 * Checks the outline of an unknown value with small predicates that are combined into larger ones,
 * ending in one yes or no. Nothing is converted or copied.
 */
import type { StoredGuide } from '#model/guide/stored-guide';

type Validator = (value: unknown) => boolean;

const anything: Validator = () => true;
const text: Validator = (value) => typeof value === 'string';
/** Older files may omit fields or set them to null. */
const optional =
  (validate: Validator): Validator =>
  (value) =>
    value === undefined || value === null || validate(value);
const listOf =
  (validate: Validator): Validator =>
  (value) =>
    Array.isArray(value) && value.every(validate);
/**
 * Members not named here are ignored and named ones may be absent, so `{}` passes any record, and
 * `isGuide({})` is true. Lists are refused explicitly because `typeof` calls them objects too.
 */
const record =
  (members: Readonly<Record<string, Validator>>): Validator =>
  (value) =>
    typeof value === 'object' &&
    value !== null &&
    !Array.isArray(value) &&
    Object.entries(members).every(([name, validate]) =>
      optional(validate)(Reflect.get(value, name)),
    );

const texts = { title: text, description: text };
const annotations = listOf(record({}));
const frame = record({ annotations, originalAnnotations: annotations });

/**
 * A frame may be a plain string or an object with annotations.
 */
const guide = record({
  ...texts,
  steps: listOf(record(texts)),
  tags: listOf(text),
  frames: listOf((value) => text(value) || frame(value)),
  renderedFrames: listOf(anything),
  history: listOf(record({})),
  videoFiles: listOf(anything),
  _serializedVideoFiles: listOf(anything),
});

/** Validates the shape of a parsed guide. One malformed stored guide would break the whole list. */
export function isGuide(value: unknown): value is StoredGuide {
  return guide(value);
}
