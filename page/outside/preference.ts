/** Typed values in page storage. Nothing here throws: storage may be full, blocked or edited by hand. */

export interface Preference<T> {
  /** The stored value, or the default if there is none or it is not valid. */
  get(): T;
  /** Returns false if it could not be stored. */
  set(value: T): boolean;
  remove(): void;
}

interface Options<T> {
  /** Checks a stored value. Returns undefined, or throws, if it is not valid. */
  readonly parse?: (stored: unknown) => T | undefined;
  /** Kept only until the window closes. */
  readonly perRun?: boolean;
}

type Checked<T> = Options<T> & Required<Pick<Options<T>, 'parse'>>;

/**
 * With a string as its default, a preference is stored as it is; all others are stored as JSON. Anything but a plain
 * string, number or boolean needs `parse`: `preference('veldo_view', 'list', { parse: oneOf('list', 'grid') })`.
 */
export function preference<T>(
  key: string,
  fallback: NoInfer<T>,
  options: Checked<T>,
): Preference<T>;
export function preference(
  key: string,
  fallback: string,
  options?: Options<never>,
): Preference<string>;
export function preference(
  key: string,
  fallback: number,
  options?: Options<never>,
): Preference<number>;
export function preference(
  key: string,
  fallback: boolean,
  options?: Options<never>,
): Preference<boolean>;
export function preference<T>(key: string, fallback: T, options: Options<T> = {}): Preference<T> {
  const sameType = (stored: unknown) =>
    typeof stored === typeof fallback ? (stored as T) : undefined;
  const { parse = sameType, perRun } = options;
  const isText = typeof fallback === 'string';

  function withStorage<Result>(work: (storage: Storage) => Result): Result | undefined {
    try {
      return work(perRun ? sessionStorage : localStorage);
    } catch (error) {
      console.warn(`[preference] "${key}" could not be read or written:`, error);
      return undefined;
    }
  }
  function read(storage: Storage): T | undefined {
    const text = storage.getItem(key);
    return text === null ? undefined : parse(isText ? text : JSON.parse(text));
  }
  function write(storage: Storage, value: T): true {
    if (value === undefined) storage.removeItem(key);
    else storage.setItem(key, isText ? (value as string) : JSON.stringify(value));
    return true;
  }
  return {
    get: () => withStorage(read) ?? fallback,
    set: (value) => withStorage((storage) => write(storage, value)) ?? false,
    remove: () => withStorage((storage) => storage.removeItem(key)),
  };
}

/** A `parse` that accepts only these values. */
export function oneOf<const T>(...values: readonly T[]): (stored: unknown) => T | undefined {
  return (stored) => values.find((value) => value === stored);
}
