import { build } from 'esbuild';
import type { JSHandle, Page } from 'playwright-core';

/** A module's exported functions, called from Node. Arguments and results must be plain values or typed arrays. */
export type PageModule<Module> = {
  readonly [Name in keyof Module]: Module[Name] extends (...args: infer Args) => infer Result
    ? (...args: Args) => Promise<Awaited<Result>>
    : never;
};

export type Exports = Record<string, (...args: unknown[]) => unknown>;

/**
 * Bundles a TypeScript module and evaluates it in a page that is already open. It gets its own copy of everything
 * that it imports, so it shares storage with the page, but no state.
 * @param entry path from the project's root
 */
export async function injectModule<Module>(page: Page, entry: string): Promise<PageModule<Module>> {
  const { outputFiles } = await build({
    entryPoints: [entry],
    bundle: true,
    write: false,
    format: 'iife',
    globalName: 'injected',
  });
  const exports = await page.evaluateHandle<Exports>(
    `(() => { ${outputFiles[0]?.text}; return injected; })()`,
  );
  return callersOf<Module>(exports);
}

/** Wraps each export of a module in the page in a function that Node can call. */
export async function callersOf<Module>(exports: JSHandle<Exports>): Promise<PageModule<Module>> {
  const names = await exports.evaluate((module) => Object.keys(module));
  const callers = names.map((name) => [
    name,
    (...args: unknown[]) =>
      exports.evaluate((module, call) => module[call.name]?.(...call.args), { name, args }),
  ]);
  return Object.fromEntries(callers);
}
