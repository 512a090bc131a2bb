import { textsOf } from './chunks';

/** The start of a picture or video in JSON. In a text of a user no quote stands without a backslash before it. */
const mediaStart =
  /(?:"(?:base64|sourceImage|originalImage|src)"\s*:|[[,])\s*"(?=data:((?:[^"\\]|\\\/){0,200}?);base64,)/;
const longestStart = 512;

/** A parsed JSON text. Where a picture or video stood, there is a key of `media`. */
export interface JsonWithMedia {
  readonly value: unknown;
  /** An error in place of what could not be decoded. */
  readonly media: ReadonlyMap<string, Blob | Error>;
}

/**
 * Reads a JSON text in pieces. Pictures and videos are decoded as they pass, since their texts can be longer than
 * any string and together larger than the memory; only the rest is kept and parsed.
 */
export class JsonReader {
  readonly #media = new Map<string, Blob | Error>();
  readonly #mark: string = crypto.randomUUID();
  #kept = '';
  /** The end of the text so far, in which a picture may have begun. */
  #open = '';
  #passing: Base64Reader | undefined;

  push(text: string): void {
    let rest = text;
    while (rest) rest = this.#passing ? this.#pass(rest, this.#passing) : this.#keep(rest);
  }

  isBlank(): boolean {
    return !(this.#kept + this.#open).trim();
  }

  /** Fails with a SyntaxError when the text is not JSON. */
  end(): JsonWithMedia {
    return { value: JSON.parse(this.#kept + this.#open), media: this.#media };
  }

  /** Answers what is left of the text after the start of a picture. */
  #keep(next: string): string {
    const text = this.#open + next;
    const start = mediaStart.exec(text);
    if (start) {
      const [before, type = ''] = start;
      const end = start.index + before.length;
      this.#kept += text.slice(0, end);
      this.#open = '';
      this.#passing = new Base64Reader(type.replaceAll('\\', ''));
      return text.slice(end + `data:${type};base64,`.length);
    }
    this.#kept += text.slice(0, -longestStart);
    this.#open = text.slice(-longestStart);
    return '';
  }

  /** Answers what is left of the text after the end of the picture. */
  #pass(text: string, picture: Base64Reader): string {
    const end = text.indexOf('"');
    if (end < 0) {
      picture.push(text);
      return '';
    }
    const key = `${this.#mark}${this.#media.size}`;
    this.#media.set(key, picture.end(text.slice(0, end)));
    this.#kept += key;
    this.#passing = undefined;
    return text.slice(end);
  }
}

class Base64Reader {
  readonly #decoded: BlobPart[] = [];
  #rest = '';
  #error: Error | undefined;

  constructor(readonly type: string) {}

  /** Takes in a text after which more will come, and keeps it outside of the page's memory. */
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

  /** A small picture becomes one Blob only: each takes longer to make than its bytes. */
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

/** Other programs may escape signs of base64, and break its lines. */
function withoutEscapes(text: string): string {
  const characters = text.includes('\\') ? String(JSON.parse(`"${text}"`)) : text;
  return characters.replaceAll(/\s/g, '');
}

export async function readJson(file: Blob): Promise<JsonWithMedia> {
  const reader = new JsonReader();
  for await (const text of textsOf(file)) reader.push(text);
  return reader.end();
}

/** Gives a reader for each line that is not blank, when it has taken in the line. */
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
