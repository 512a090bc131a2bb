// Connects the page's main world and the preload script's isolated world, which share only the DOM. They call
// each other through events, whose details Chromium clones across before dispatchEvent returns.
import { messageOf } from '#model/errors';

type Fn = (...values: unknown[]) => unknown;

type Message =
  | { readonly expose: string; readonly value: unknown }
  | { readonly call: number; readonly answer: number; readonly values: unknown }
  | { readonly answer: number; readonly value?: unknown; readonly error?: string }
  | { readonly settle: number; readonly value?: unknown; readonly error?: string };

interface Reference {
  readonly $function?: number;
  readonly $promise?: number;
  readonly $error?: string;
}

export interface Joined {
  expose(name: string, value: unknown): void;
}

/**
 * @param out the name of outgoing events
 * @param back the name of incoming events
 * @param exposed called with each value that the other world exposes
 */
export function joinWorlds(
  out: string,
  back: string,
  exposed: (name: string, value: unknown) => void,
): Joined {
  let lastId = 0;
  const functions = new Map<number, Fn>();
  const answers = new Map<number, { value?: unknown; error?: string }>();
  const promises = new Map<
    number,
    { resolve: (value: unknown) => void; reject: (error: Error) => void }
  >();

  const emit = (detail: Message) => document.dispatchEvent(new CustomEvent(out, { detail }));

  /** Functions, promises and errors become references; dates, buffers, files and the like are cloned. */
  const toOther = (value: unknown): unknown => {
    if (typeof value === 'function') {
      functions.set(++lastId, value as Fn);
      return { $function: lastId };
    }
    if (value === null || typeof value !== 'object') return value;
    if (Array.isArray(value)) return value.map(toOther);
    if (value instanceof Error) return { $error: value.message };
    if (value instanceof Promise) {
      const settle = ++lastId;
      value.then(
        (v: unknown) => emit({ settle, value: toOther(v) }),
        (error: unknown) => emit({ settle, error: messageOf(error) }),
      );
      return { $promise: settle };
    }
    return isPlain(value) ? mapValues(value, toOther) : value;
  };

  const fromOther = (value: unknown): unknown => {
    if (value === null || typeof value !== 'object') return value;
    if (Array.isArray(value)) return value.map(fromOther);
    if (!isPlain(value)) return value;
    const { $function, $promise, $error } = value as Reference;
    if ($function !== undefined) return (...values: unknown[]) => call($function, values);
    if ($promise !== undefined)
      return new Promise((resolve, reject) => promises.set($promise, { resolve, reject }));
    if ($error !== undefined) return new Error($error);
    return mapValues(value, fromOther);
  };

  const call = (id: number, values: unknown[]) => {
    const answer = ++lastId;
    emit({ call: id, answer, values: toOther(values) });
    const result = answers.get(answer);
    answers.delete(answer);
    if (!result) throw new Error('An object could not be cloned.');
    if (result.error !== undefined) throw new Error(result.error);
    return fromOther(result.value);
  };

  const receive = (message: Message) => {
    if ('expose' in message) exposed(message.expose, fromOther(message.value));
    else if ('call' in message) {
      try {
        const value = functions.get(message.call)?.(...(fromOther(message.values) as unknown[]));
        emit({ answer: message.answer, value: toOther(value) });
      } catch (error) {
        emit({ answer: message.answer, error: messageOf(error) });
      }
    } else if ('answer' in message) answers.set(message.answer, message);
    else {
      const promise = promises.get(message.settle);
      promises.delete(message.settle);
      if (message.error !== undefined) promise?.reject(new Error(message.error));
      else promise?.resolve(fromOther(message.value));
    }
  };

  document.addEventListener(
    back,
    (event) => {
      event.stopImmediatePropagation();
      // Null when the other world sent a value that cannot be cloned.
      const message = (event as CustomEvent<Message | null>).detail;
      if (message) receive(message);
    },
    true,
  );

  return { expose: (name, value) => void emit({ expose: name, value: toOther(value) }) };
}

/** Also true for an object literal created in the other world. */
function isPlain(value: object): boolean {
  const prototype: unknown = Object.getPrototypeOf(value);
  return prototype === null || Object.getPrototypeOf(prototype) === null;
}

function mapValues(value: object, change: (value: unknown) => unknown): object {
  return Object.fromEntries(Object.entries(value).map(([key, v]) => [key, change(v)]));
}
