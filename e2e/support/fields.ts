import { execFile } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { PNG } from 'pngjs';
import type { Point, Rect } from '#model/geometry';
import { spawnBound } from '#scripts/display.mjs';
import { findChromium } from '#scripts/find-program.mjs';
import { poll } from '#standin/electron/poll';

const run = promisify(execFile);

const columns = 4;
const rows = 3;
/** The field that the Enter key turns black. */
export const enterField = 7;
const clicked = [0, 0, 0] as const;

/** The stream's colour conversion changes a channel by up to this much. */
const tolerance = 12;

type Colour = readonly [red: number, green: number, blue: number];

const colourOf = (field: number): Colour => [60 + 15 * field, 220 - 15 * field, (field * 70) % 256];

const page = `<!doctype html><title>Fields</title>
<style>
  body { margin: 0; height: 100vh; display: grid; grid: repeat(${rows}, 1fr) / repeat(${columns}, 1fr); }
  b { display: grid; place-items: center; font: 60px sans-serif; user-select: none; cursor: default; }
</style>
<body>${Array.from(
  { length: columns * rows },
  (_, field) =>
    `<b style="background: rgb(${colourOf(field).join()})" onmousedown="blacken(this)">${field + 1}</b>`,
).join('')}
<script>
  const blacken = (field) => (field.style.background = 'rgb(${clicked.join()})');
  onkeydown = ({ key }) => { if (key === 'Enter') blacken(document.body.children[${enterField}]); };
</script>`;

/** Another program on the screen: numbered fields, each of which turns black as soon as the button goes down. */
export class Fields {
  private constructor(
    private readonly display: string,
    readonly xid: number,
    /** The fields' part of the window, on the screen. */
    readonly area: Rect,
    readonly close: () => Promise<void>,
  ) {}

  /** @param overlay markup that is added to the page, positioned over the fields */
  static async open(display: string, overlay = ''): Promise<Fields> {
    const profile = mkdtempSync(join(tmpdir(), 'fields-'));
    const browser = spawnBound(
      findChromium() ?? 'chromium',
      [
        `--user-data-dir=${profile}`,
        '--no-first-run',
        '--start-maximized',
        ...(process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []),
        `--app=data:text/html,${encodeURIComponent(page + overlay)}`,
      ],
      { stdio: 'ignore', env: { ...process.env, DISPLAY: display } },
    );
    const ask = async (command: string, ...values: string[]) =>
      (await run(command, values, { env: { ...process.env, DISPLAY: display } })).stdout;
    const xid = await poll('the fields', async () => {
      const found = await ask('xdotool', 'search', '--onlyvisible', '--name', '^Fields$').catch(
        () => '',
      );
      return Number(found.split('\n')[0]) || undefined;
    });
    const area = await poll('the fields to fill the screen', async () => {
      const place = await ask('xwininfo', '-id', String(xid));
      const valueOf = (name: string) => Number(new RegExp(`${name}: +(-?\\d+)`).exec(place)?.[1]);
      const [x, y] = [valueOf('Absolute upper-left X'), valueOf('Absolute upper-left Y')];
      const [width, height] = [valueOf('Width'), valueOf('Height')];
      return x === 0 && width > 1000 ? { x, y, width, height } : undefined;
    });
    const fields = new Fields(display, xid, area, async () => {
      if (browser.exitCode !== null || browser.signalCode !== null) return;
      const ended = once(browser, 'exit');
      browser.kill();
      await ended;
      await rm(profile, { recursive: true, force: true, maxRetries: 10 });
    });
    await fields.waitUntilShown(0, false);
    return fields;
  }

  /** Waits until a field is on the screen, black or in its own colour. */
  async waitUntilShown(field: number, isBlack: boolean): Promise<void> {
    const { x, y, width, height } = this.#rectOf(field);
    // Far from `placeIn`, where a ripple may be.
    const crop = `1x1+${Math.round(x + width * 0.9)}+${Math.round(y + height * 0.9)}`;
    const args = ['-silent', '-window', 'root', '-crop', crop, 'png24:-'];
    const env = { ...process.env, DISPLAY: this.display };
    await poll(`field ${field + 1} on the screen`, async () => {
      const { stdout } = await run('import', args, { encoding: 'buffer', env });
      const seen = pixel(PNG.sync.read(stdout), 0, 0);
      return seen && distance(seen, isBlack ? clicked : colourOf(field)) <= tolerance
        ? true
        : undefined;
    });
  }

  /** Returns a position in a field, away from its number. */
  placeIn(field: number): Point {
    const { x, y, width, height } = this.#rectOf(field);
    return { x: Math.round(x + width * 0.2), y: Math.round(y + height * 0.25) };
  }

  /**
   * Lists the fields that differ from their expected colour. Samples every eighth pixel, except around the
   * numbers and the mouse pointer.
   * @param origin the screen position of the picture's top left corner
   * @param pointers where the mouse pointer may be
   * @param done fields that had been clicked before
   */
  differences(
    picture: PNG,
    origin: Point,
    pointers: readonly Point[],
    done: ReadonlySet<number>,
  ): readonly string[] {
    const found: string[] = [];
    for (let field = 0; field < columns * rows; field++) {
      const { x, y, width, height } = this.#rectOf(field);
      const wanted = done.has(field) ? clicked : colourOf(field);
      const wrong: string[] = [];
      for (let dy = 4; dy < height - 4; dy += 8)
        for (let dx = 4; dx < width - 4; dx += 8) {
          const inNumber = Math.abs(dx - width / 2) < 45 && Math.abs(dy - height / 2) < 45;
          const at = { x: Math.round(x + dx), y: Math.round(y + dy) };
          const atPointer = pointers.some(
            (pointer) => Math.abs(at.x - pointer.x) < 30 && Math.abs(at.y - pointer.y) < 30,
          );
          if (inNumber || atPointer) continue;
          const seen = pixel(picture, at.x - origin.x, at.y - origin.y);
          if (seen && distance(seen, wanted) > tolerance)
            wrong.push(`${at.x},${at.y} is ${seen.join()}`);
        }
      if (wrong.length)
        found.push(
          `field ${field + 1}: ${wrong.length} samples, from ${wrong[0]} to ${wrong.at(-1)}`,
        );
    }
    return found;
  }

  #rectOf(field: number): Rect {
    const width = this.area.width / columns;
    const height = this.area.height / rows;
    const x = this.area.x + (field % columns) * width;
    const y = this.area.y + Math.floor(field / columns) * height;
    return { x, y, width, height };
  }
}

function pixel({ data, width, height }: PNG, x: number, y: number): Colour | undefined {
  if (x < 0 || y < 0 || x >= width || y >= height) return undefined;
  const at = (Math.floor(y) * width + Math.floor(x)) * 4;
  return [data[at] ?? 0, data[at + 1] ?? 0, data[at + 2] ?? 0];
}

const distance = (a: Colour, b: Colour) =>
  Math.max(...a.map((value, channel) => Math.abs(value - (b[channel] ?? 0))));
