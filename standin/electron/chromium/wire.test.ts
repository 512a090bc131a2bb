/*
 * Sends values through the whole path of the wire module: packed into JSON and byte parts, joined
 * into one body, split again and unpacked. A mistake in the tagging or in the byte layout
 * therefore shows up in the same tests. The refusals need `pack` alone, because it throws before
 * anything is laid out.
 */
import { expect, test } from 'vitest';
import { fromBody, pack, toBody, unpack } from './wire';

/** Serializes and deserializes a value as a large message. */
function roundTrip(value: unknown) {
  return unpack(fromBody(new Uint8Array(Buffer.concat(toBody(pack(value))))));
}

test.each([
  [undefined],
  [[null, undefined, 'ü', true, 1.5, Infinity, -0]],
  [123n],
  [new Date(NaN)],
  [new Map<unknown, unknown>([[{ a: 1 }, new Set([new Date(5)])]])],
  [{ $: 'date', v: 1 }],
  [JSON.parse('{"__proto__":{"x":1}}')],
  [[new Uint8Array([1, 2]), new Float64Array([0.5]), new Uint8Array([3]).buffer]],
  [new RangeError('too far')],
])('%o survives a round trip', (value) => {
  expect(roundTrip(value)).toEqual(value);
});

test('shared and circular references are preserved', () => {
  const ring: { list: unknown[]; bytes: Uint8Array } = { list: [], bytes: new Uint8Array(9) };
  ring.list.push(new Date(1), ring, ring.bytes);
  const back = roundTrip(ring) as typeof ring;
  // Identity is compared here, since `toEqual` would also accept an equal copy.
  expect(back.list[1]).toBe(back);
  expect(back.list[2]).toBe(back.bytes);
});

test('a view is sent without the rest of its buffer', () => {
  const part = roundTrip(Buffer.from('abcdef').subarray(2, 4)) as Uint8Array;
  // Offsets 2 and 3 of "abcdef" hold "c" and "d", which are 99 and 100.
  expect([part.constructor.name, ...part]).toEqual(['Uint8Array', 99, 100]);
  expect(part.buffer.byteLength).toBe(2);
});

test.each([[() => 1], [Symbol('x')], [{ deep: [() => 1] }], [Promise.resolve()], [new WeakMap()]])(
  '%o is refused',
  (value) => {
    expect(() => pack(value)).toThrow('An object could not be cloned.');
  },
);
