/** All texts of a catalogue with their keys; those of a list are numbered. */
export function* textsOf(catalogue: object, path = ''): Generator<[key: string, text: string]> {
  for (const [name, value] of Object.entries(catalogue))
    if (typeof value === 'string') yield [path + name, value];
    else yield* textsOf(value, `${path}${name}.`);
}
