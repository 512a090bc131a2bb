// Serializes values between a page and the desktop process: the structured clone types, except DOM-only ones.
// The format is tagged JSON plus raw byte arrays.

export interface Packed {
  /**
   * Byte arrays appear in this text only as indexes into `bytes`.
   */
  readonly json: string;
  readonly bytes: readonly Uint8Array[];
}

/** Encodes a value that JSON lacks. `$` is the tag; a plain object with a `$` key is tagged too. */
interface Tagged {
  readonly $: string;
  readonly v?: unknown;
  readonly kind?: string;
}

const notCloneable = 'An object could not be cloned.';

const errorTypes = { EvalError, RangeError, ReferenceError, SyntaxError, TypeError, URIError };

type TypedArray = new (buffer: ArrayBuffer) => ArrayBufferView;
const typedArrays: Readonly<Record<string, TypedArray | undefined>> = {
  DataView,
  Int8Array,
  Uint8Array,
  Uint8ClampedArray,
  Int16Array,
  Uint16Array,
  Int32Array,
  Uint32Array,
  Float32Array,
  Float64Array,
  BigInt64Array,
  BigUint64Array,
};

/**
 * Walks the value depth first and throws at the first thing it cannot encode. Nothing is copied:
 * the byte parts still look at the caller's memory, so a change made before they are sent is sent
 * too.
 */
export function pack(value: unknown): Packed {
  const bytes: Uint8Array[] = [];
  // Maps each object to its place in the order of first visits, which is what an "again" tag
  // refers to.
  const known = new Map<object, number>();

  // JSON would write NaN and the infinities as null and -0 as 0, so these travel as strings, which
  // `Number` turns back.
  const number = (v: number) =>
    Number.isFinite(v) && !Object.is(v, -0)
      ? v
      : { $: 'number', v: Object.is(v, -0) ? '-0' : String(v) };

  const object = (v: object): unknown => {
    const at = known.get(v);
    if (at !== undefined) return { $: 'again', v: at };
    // Registered before its members are visited, so that a cycle ends in an "again" tag instead of
    // endless recursion. The first object gets 0, the next 1; `unpack` must register objects in
    // exactly this order.
    known.set(v, known.size);
    // `Array.from` also visits holes and turns them into undefined, whereas `map` would skip them.
    if (Array.isArray(v)) return Array.from(v, any);
    const kind = Object.prototype.toString.call(v).slice(8, -1);
    if (v instanceof Date) return { $: 'date', v: number(v.getTime()) };
    if (v instanceof Map) return { $: 'map', v: [...v].map(([k, x]) => [any(k), any(x)]) };
    if (v instanceof Set) return { $: 'set', v: [...v].map(any) };
    if (kind === 'ArrayBuffer')
      return { $: 'buffer', v: bytes.push(new Uint8Array(v as ArrayBuffer)) - 1 };
    // `push` returns the new length, so one less is the index of the part just added.
    if (ArrayBuffer.isView(v)) return { $: 'view', kind, v: bytes.push(asBytes(v)) - 1 };
    if (v instanceof Error) return { $: 'error', kind: v.name, v: v.message };
    if (kind !== 'Object') throw new Error(notCloneable);
    const entries = Object.entries(v).map(([key, x]) => [key, any(x)] as const);
    // The value { $: 'date', v: 1 } becomes { $: 'object', v: [['$', 'date'], ['v', 1]] }, so that
    // `unpack` does not take it for a real date.
    return '$' in v ? { $: 'object', v: entries } : Object.fromEntries(entries);
  };

  const any = (v: unknown): unknown => {
    if (v === undefined) return { $: 'undefined' };
    if (v === null || typeof v === 'string' || typeof v === 'boolean') return v;
    if (typeof v === 'number') return number(v);
    if (typeof v === 'bigint') return { $: 'bigint', v: String(v) };
    if (typeof v === 'object') return object(v);
    throw new Error(notCloneable);
  };

  return { json: JSON.stringify(any(value)), bytes };
}

export function unpack({ json, bytes }: Packed): unknown {
  // In the order that `pack` visited them: an object precedes its members.
  const known: unknown[] = [];
  // Gives an object the next number. Containers must pass through here before their members are
  // decoded, or every later "again" would point at the wrong object.
  const keep = <T>(made: T): T => {
    known.push(made);
    return made;
  };

  const fill = (target: object, entries: readonly (readonly [string, unknown])[]) => {
    for (const [key, v] of entries)
      Object.defineProperty(target, key, {
        value: any(v),
        writable: true,
        enumerable: true,
        configurable: true,
      });
    return target;
  };

  const tagged = ({ $, v, kind = '' }: Tagged): unknown => {
    switch ($) {
      case 'undefined':
        return undefined;
      case 'number':
        return Number(v);
      case 'bigint':
        return BigInt(v as string);
      case 'again':
        return known[v as number];
      case 'date':
        return keep(new Date(any(v) as number));
      case 'map': {
        const map = keep(new Map<unknown, unknown>());
        for (const [key, x] of v as [unknown, unknown][]) map.set(any(key), any(x));
        return map;
      }
      case 'set': {
        const set = keep(new Set<unknown>());
        for (const x of v as unknown[]) set.add(any(x));
        return set;
      }
      case 'buffer':
        return keep(ownBuffer(bytes[v as number]));
      case 'view':
        // The constructor gets a buffer that holds just this part, so the view starts at 0 and
        // covers it all. A Float64Array could not start at an arbitrary offset in the received
        // body.
        return keep(new (typedArrays[kind] ?? Uint8Array)(ownBuffer(bytes[v as number])));
      case 'error': {
        // Only the name and message travel. An error named "AbortError", for example, comes back
        // as a plain Error with the same message.
        const Type = errorTypes[kind as keyof typeof errorTypes] ?? Error;
        return keep(new Type(v as string));
      }
      case 'object':
        return fill(keep({}), v as [string, unknown][]);
      default:
        throw new Error(`Unknown tag in a message: ${$}`);
    }
  };

  const any = (v: unknown): unknown => {
    if (v === null || typeof v !== 'object') return v;
    if (Array.isArray(v)) {
      const list = keep<unknown[]>([]);
      for (const x of v) list.push(any(x));
      return list;
    }
    return '$' in v ? tagged(v as Tagged) : fill(keep({}), Object.entries(v));
  };

  return any(JSON.parse(json));
}

/** Small messages travel as text; bigger ones are fetched and posted as bytes. */
export const isSmall = ({ json, bytes }: Packed) =>
  bytes.reduce((sum, part) => sum + part.length, json.length) < 512 * 1024;

/** One body for a request: the length of the JSON text, the text, how many parts, their lengths, the parts. */
export function toBody({ json, bytes }: Packed): Uint8Array<ArrayBuffer>[] {
  // The length that goes in front counts UTF-8 bytes, not characters: "ü" is one character but two
  // bytes.
  const text = new TextEncoder().encode(json);
  const lengths = new Uint32Array([bytes.length, ...bytes.map((part) => part.length)]);
  return [
    new Uint8Array(new Uint32Array([text.length]).buffer),
    text,
    new Uint8Array(lengths.buffer),
    ...(bytes as Uint8Array<ArrayBuffer>[]),
  ];
}

/**
 * Reverses `toBody`. With 10 bytes of text and parts of 3 and 5 bytes, the text ends at 14, the
 * count is read there, the two lengths at 18 and 22, and the parts cover 26 to 29 and 29 to 34.
 */
export function fromBody(body: Uint8Array): Packed {
  // The text can have any length, so the numbers after it may be unaligned; a DataView can read
  // them there, a Uint32Array cannot.
  const view = new DataView(body.buffer, body.byteOffset, body.byteLength);
  const textEnd = 4 + view.getUint32(0, true);
  const count = view.getUint32(textEnd, true);
  let at = textEnd + 4 + 4 * count;
  const bytes = Array.from({ length: count }, (_, part) => {
    const start = at;
    at += view.getUint32(textEnd + 4 + 4 * part, true);
    // Shares memory with the body; `unpack` makes the copy when it needs a buffer of its own.
    return body.subarray(start, at);
  });
  return { json: new TextDecoder().decode(body.subarray(4, textEnd)), bytes };
}

function asBytes(view: ArrayBufferView): Uint8Array {
  return new Uint8Array(view.buffer, view.byteOffset, view.byteLength);
}

/** Returns a buffer with only these bytes; a view of a larger buffer would expose all of it. */
function ownBuffer(part: Uint8Array = new Uint8Array()): ArrayBuffer {
  const whole = part.byteOffset === 0 && part.byteLength === part.buffer.byteLength;
  // A Node Buffer's own slice() would share its memory.
  return (whole ? part.buffer : Uint8Array.prototype.slice.call(part).buffer) as ArrayBuffer;
}
