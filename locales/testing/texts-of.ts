/** Yields every string of a catalogue with its dotted key; list items are keyed by index. */
export function* textsOf(catalogue: object, path = ''): Generator<[key: string, text: string]> {
  for (const [name, value] of Object.entries(catalogue))
    if (typeof value === 'string') yield [path + name, value];
    else yield* textsOf(value, `${path}${name}.`);
}
