/*
 * Reads and writes the X clipboard by running xclip once for each operation. Reading first asks
 * for the offered types and prefers a PNG to text; writing passes on one type of the first item. A
 * failed xclip looks like an empty clipboard, because its promise resolves with whatever output
 * there was.
 */
import { spawn } from 'node:child_process';

const pictureType = 'image/png';

export class ClipboardItem {
  readonly #data: Readonly<Record<string, string | Blob>>;

  constructor(data: Readonly<Record<string, string | Blob>>) {
    this.#data = data;
  }

  get types() {
    return Object.keys(this.#data);
  }

  /**
   * Strings are wrapped in a Blob of the requested type on the way out; a Blob is handed back as
   * it is.
   */
  async getType(type: string): Promise<Blob> {
    const found = this.#data[type];
    if (found === undefined) throw new Error(`The clipboard holds no ${type}`);
    return typeof found === 'string' ? new Blob([found], { type }) : found;
  }
}

/** After a write, xclip stays in the background to own the selection, so wait for `exit`, not `close`. */
function xclip(values: readonly string[], input?: Buffer): Promise<Buffer> {
  return new Promise((resolve) => {
    // An empty buffer still counts as a write, which clear() relies on; a missing input means a
    // read.
    const reads = input === undefined;
    const child = spawn('xclip', ['-selection', 'clipboard', reads ? '-o' : '-i', ...values], {
      stdio: [reads ? 'ignore' : 'pipe', reads ? 'pipe' : 'ignore', 'ignore'],
    });
    const output: Buffer[] = [];
    child.stdout?.on('data', (part: Buffer) => output.push(part));
    child.stdin?.end(input);
    child.once('error', () => resolve(Buffer.alloc(0)));
    // xclip fails on an empty clipboard.
    child.once(reads ? 'close' : 'exit', () => resolve(Buffer.concat(output)));
  });
}

const types = async () => String(await xclip(['-t', 'TARGETS'])).split('\n');

export const clipboard = {
  readText: async () => String(await xclip([])),
  writeText: async (text: string) => void (await xclip([], Buffer.from(text))),
  has: async (type: string) => (await types()).includes(type),
  clear: () => void xclip([], Buffer.alloc(0)),

  async read(): Promise<ClipboardItem[]> {
    const present = await types();
    if (present.includes(pictureType)) {
      const picture = new Uint8Array(await xclip(['-t', pictureType]));
      return [new ClipboardItem({ [pictureType]: new Blob([picture], { type: pictureType }) })];
    }
    const text = await clipboard.readText();
    return text ? [new ClipboardItem({ 'text/plain': text })] : [];
  },

  async write(items: readonly ClipboardItem[]) {
    const [item] = items;
    // A picture wins wherever it stands: an item with text/html and image/png is written as
    // image/png. Otherwise the first type is taken.
    const type = item?.types.includes(pictureType) ? pictureType : item?.types[0];
    if (!item || !type) return;
    const data = await item.getType(type);
    const bytes = Buffer.from(await data.arrayBuffer());
    // Plain text goes without -t, just as in writeText, so both offer the same targets.
    await xclip(type === 'text/plain' ? [] : ['-t', type], bytes);
  },
};
