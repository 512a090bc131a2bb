import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Program, startProgram } from '../driver';

type Electron = typeof import('electron') & { readonly notes: unknown[] };

interface Shell {
  run(...values: unknown[]): Promise<unknown>;
  echo(value: unknown): Promise<unknown>;
  note(value: unknown): void;
  invoke(channel: string): Promise<unknown>;
  pathOf(file: File): string;
}

declare global {
  var shell: Shell;
}

let program: Program;
let page: Page;

beforeAll(async () => {
  program = await startProgram({ script: 'e2e/standin/desktop.cjs' });
  page = await program.page();
});
afterAll(() => program.stop());

/** Runs a function in the desktop process. */
function desktop<T>(code: (electron: Electron, ...values: string[]) => T, ...values: string[]) {
  return page.evaluate(([text, given]) => shell.run(text, ...given), [
    code.toString(),
    values,
  ] as const) as Promise<Awaited<T>>;
}

test('values cross the bridge as a structured clone would make them, in order', async () => {
  const result = await page.evaluate(async () => {
    const sent = [undefined, NaN, -0, 10n, new Date(5), new Map([[1, { x: new Set([2]) }]])];
    const back = (await shell.echo(sent)) as typeof sent;
    shell.note(1);
    shell.note(new Uint8Array(3_000_000).fill(7));
    shell.note(3);
    return {
      same: back.every((value, at) => Object.is(String(value), String(sent[at]))),
      nested: (back[5] as Map<number, { x: Set<number> }>).get(1)?.x.has(2),
      refused: await shell.invoke('nobody').catch((error: Error) => error.message),
    };
  });
  expect(result).toEqual({
    same: true,
    nested: true,
    refused: "Error invoking remote method 'nobody': Error: No handler registered for 'nobody'",
  });
  const order = await desktop(async (electron) => {
    while (electron.notes.length < 3) await new Promise((resolve) => setTimeout(resolve, 10));
    return electron.notes
      .splice(0)
      .map((v) => (v instanceof Uint8Array ? v.length + (v[9] ?? 0) : v));
  });
  expect(order).toEqual([1, 3_000_007, 3]);
});
