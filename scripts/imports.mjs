// Finds the project's source files and what they import.
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { dirname, join, relative, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { parseSync } from 'oxc-parser';

const root = fileURLToPath(new URL('..', import.meta.url));

/**
 * Lists a file's imports. `to` is a path from the project's root, or a package name.
 * @param {string} file
 */
export function importsOf(file) {
  const text = readFileSync(join(root, file), 'utf8');
  const { module } = parseSync(file, text);
  const found = module.staticImports.map((i) => ({
    name: i.moduleRequest.value,
    names: i.entries.filter((e) => !e.isType).map((e) => e.importName.name ?? '*'),
    typeOnly: i.entries.length > 0 && i.entries.every((e) => e.isType),
  }));
  for (const i of module.staticExports)
    for (const e of i.entries)
      if (e.moduleRequest)
        found.push({
          name: e.moduleRequest.value,
          names: [e.importName.name ?? '*'],
          typeOnly: e.isType,
        });
  for (const i of module.dynamicImports) {
    const name = /^(['"])(.*)\1$/.exec(text.slice(i.moduleRequest.start, i.moduleRequest.end))?.[2];
    if (name) found.push({ name, names: ['*'], typeOnly: false });
  }
  return found.map((i) => ({ ...i, to: resolveName(file, i.name) }));
}

/** @type {(file: string, name: string) => string} */
function resolveName(file, name) {
  const bare = name.replace(/\?.*$/, '');
  let path;
  if (bare.startsWith('#')) path = bare.slice(1);
  else if (bare.startsWith('.')) path = relative(root, resolve(root, dirname(file), bare));
  else return name;
  for (const end of ['', '.ts', '.tsx', '.mjs', '/index.ts'])
    if (/\.\w+$/.test(path + end) && existsSync(join(root, path + end))) return path + end;
  return path;
}

/** @type {(folder: string) => string[]} */
export function sourcesBelow(folder) {
  return readdirSync(join(root, folder), { withFileTypes: true }).flatMap((entry) => {
    const path = join(folder, entry.name);
    if (/^(\.|node_modules$|out$)/.test(entry.name)) return [];
    if (entry.isDirectory()) return sourcesBelow(path);
    return /\.tsx?$/.test(path) ? [path] : [];
  });
}

/**
 * The script packages that pages, their workers and their tests load, statically or on first use.
 * @returns {string[]}
 */
export function pagePackages() {
  const runsInNode = /(?<!\.page)\.test\.ts$/;
  const notAPackage = /^([.#]|node:|vitest(\/|$))/;
  const asset = /\?|\.(css|json|wasm|svg|png|woff2?|ttf)$/;
  const names = ['page', 'model']
    .flatMap(sourcesBelow)
    .filter((file) => !runsInNode.test(file))
    .flatMap(importsOf)
    .filter(({ name, typeOnly }) => !typeOnly && !notAPackage.test(name) && !asset.test(name))
    .map(({ name }) => name);
  return [...new Set(names)].toSorted();
}
