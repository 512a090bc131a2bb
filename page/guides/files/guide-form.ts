import type { StoredGuide } from '#model/guide/stored-guide';

type Form = (value: unknown) => boolean;

const anything: Form = () => true;
const text: Form = (value) => typeof value === 'string';
/** Older files lack members, or have null in their place. */
const maybe =
  (form: Form): Form =>
  (value) =>
    value === undefined || value === null || form(value);
const listOf =
  (form: Form): Form =>
  (value) =>
    Array.isArray(value) && value.every(form);
const record =
  (members: Readonly<Record<string, Form>>): Form =>
  (value) =>
    typeof value === 'object' &&
    value !== null &&
    !Array.isArray(value) &&
    Object.entries(members).every(([name, form]) => maybe(form)(Reflect.get(value, name)));

const texts = { title: text, description: text };
const annotations = listOf(record({}));
const frame = record({ annotations, originalAnnotations: annotations });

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

/** Whether a part of a file can be taken for a guide. One stored guide of another form would break the whole list. */
export function isGuide(value: unknown): value is StoredGuide {
  return guide(value);
}
