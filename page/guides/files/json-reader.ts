import { textsOf } from './chunks';

/** Matches the start of a media data URL. User text cannot match, as its quotes are escaped. */
const mediaStart =
  /(?:"(?:base64|sourceImage|originalImage|src)"\s*:|[[,])\s*"(?=data:((?:[^"\\]|\\\/){0,200}?);base64,)/;
const maxMediaStartLength = 512;

/** Parsed JSON in which each picture or video is replaced by a key into `media`. */
export interface JsonWithMedia {
  readonly value: unknown;
  /** Media that could not be decoded maps to an Error. */
  readonly media: ReadonlyMap<string, Blob | Error>;
}

/**
 * A streaming JSON reader. Pictures and videos are decoded on the fly, since they can exceed the
 * string length limit and available memory; only the remaining JSON is buffered and parsed.
 */
export class JsonReader {
  readonly #media = new Map<string, Blob | Error>();
  readonly #keyPrefix: string = crypto.randomUUID();
  #json = '';
  /** The end of the input so far, which may contain a partial `mediaStart` match. */
  #tail = '';
  #decoder: Base64Reader | undefined;

  push(text: string): void {
    let rest = text;
    while (rest) rest = this.#decoder ? this.#readMedia(rest, this.#decoder) : this.#readJson(rest);
  }

  isBlank(): boolean {
    return !(this.#json + this.#tail).trim();
  }

  /** Throws a SyntaxError if the input is not valid JSON. */
  end(): JsonWithMedia {
    return { value: JSON.parse(this.#json + this.#tail), media: this.#media };
  }

  /** Consumes JSON up to the next media value. Returns the remaining input. */
  #readJson(next: string): string {
    const text = this.#tail + next;
    const start = mediaStart.exec(text);
    if (start) {
      const [before, type = ''] = start;
      const end = start.index + before.length;
      this.#json += text.slice(0, end);
      this.#tail = '';
      this.#decoder = new Base64Reader(type.replaceAll('\\', ''));
      return text.slice(end + `data:${type};base64,`.length);
    }
    this.#json += text.slice(0, -maxMediaStartLength);
    this.#tail = text.slice(-maxMediaStartLength);
    return '';
  }

  /** Consumes base64 up to the closing quote. Returns the remaining input. */
  #readMedia(text: string, picture: Base64Reader): string {
    const end = text.indexOf('"');
    if (end < 0) {
      picture.push(text);
      return '';
    }
    const key = `${this.#keyPrefix}${this.#media.size}`;
    this.#media.set(key, picture.end(text.slice(0, end)));
    this.#json += key;
    this.#decoder = undefined;
    return text.slice(end);
  }
}

class Base64Reader {
  readonly #decoded: BlobPart[] = [];
  #rest = '';
  #error: Error | undefined;

  constructor(readonly type: string) {}

  /** Decodes a non-final chunk into a Blob, which keeps it off the JavaScript heap. */
  push(text: string): void {
    const all = this.#rest + text;
    const [halfEscape = ''] = /\\(u[\da-f]{0,3})?$/i.exec(all) ?? [];
    this.#attempt(() => {
      const characters = withoutEscapes(all.slice(0, all.length - halfEscape.length));
      // Four characters are three bytes.
      const end = characters.length - (characters.length % 4);
      this.#decoded.push(new Blob([Uint8Array.fromBase64(characters.slice(0, end))]));
      this.#rest = characters.slice(end) + halfEscape;
    });
  }

  /** Decodes the final chunk without an intermediate Blob, as creating Blobs is slow. */
  end(text: string): Blob | Error {
    this.#attempt(() =>
      this.#decoded.push(Uint8Array.fromBase64(withoutEscapes(this.#rest + text))),
    );
    return this.#error ?? new Blob(this.#decoded, { type: this.type });
  }

  #attempt(decode: () => void): void {
    try {
      decode();
    } catch (error) {
      this.#error ??= error instanceof Error ? error : new Error(String(error));
    }
  }
}

/** Other tools may JSON-escape base64 characters or wrap lines. */
function withoutEscapes(text: string): string {
  const characters = text.includes('\\') ? String(JSON.parse(`"${text}"`)) : text;
  return characters.replaceAll(/\s/g, '');
}

export async function readJson(file: Blob): Promise<JsonWithMedia> {
  const reader = new JsonReader();
  for await (const text of textsOf(file)) reader.push(text);
  return reader.end();
}

/** Yields a filled reader for each non-blank line. */
export async function* readJsonLines(file: Blob): AsyncGenerator<JsonReader> {
  let reader = new JsonReader();
  for await (const text of textsOf(file)) {
    const [first = '', ...others] = text.split('\n');
    reader.push(first);
    for (const line of others) {
      if (!reader.isBlank()) yield reader;
      reader = new JsonReader();
      reader.push(line);
    }
  }
  if (!reader.isBlank()) yield reader;
}
