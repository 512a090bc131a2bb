// Who may call whom. A folder that is not in this table, a forbidden import or a cycle fails the run.
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { dirname, join, relative, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { parseSync } from 'oxc-parser';

const root = fileURLToPath(new URL('..', import.meta.url));

/** The folders of `page`, each of which may import those before it. */
const pageOrder = [
  'ui',
  'drawing',
  'outside',
  'session',
  'richtext',
  'annotate',
  'recorder',
  'hub',
  'guides',
  'export',
  'video',
  'knowledge',
  'publish',
  'create',
  'editor',
  'library',
  'assistant',
  'settings',
  'admin',
  'auth',
  'tutorial',
  'main',
  'entries',
];

const outsideOnly = /^(firebase|idb|electron)(\/|$)/;

/**
 * Why `from` may not import `to`, or undefined. Both are paths from the project's folder, or package names.
 * @param {string} from
 * @param {string} to
 * @param {boolean} typeOnly
 * @returns {string | undefined}
 */
function forbidden(from, to, typeOnly) {
  const [top, area] = from.split('/');
  const [toTop, toArea] = to.split('/');
  const test = /\.test\.tsx?$|\/testing\//.test(from);
  const inside = /^(model|bridge|desktop|page|cloud|standin|locales|e2e|bench|scripts)\//.test(to);
  if (!inside) {
    if (top === 'page' && area !== 'outside' && !test && outsideOnly.test(to))
      return 'only page/outside reaches the bridge, Firebase and page storage';
    return undefined;
  }
  if (toTop === 'standin' && top !== 'standin' && top !== 'scripts' && !test && top !== 'e2e')
    return 'only start-up scripts and tests import standin';
  if (toTop === 'locales' || top === toTop) {
    if (top === 'page' && toTop === 'page')
      return forbiddenInPage(from, to, area ?? '', toArea ?? '');
    if (top === 'desktop' && toTop === 'desktop')
      return forbiddenInDesktop(from, area ?? '', toArea ?? '');
    return undefined;
  }
  switch (top) {
    case 'model':
      return 'model imports only model';
    case 'bridge':
      return toTop === 'model' && typeOnly ? undefined : 'bridge imports only types of model';
    case 'desktop':
      if (toTop === 'bridge' || toTop === 'model') return undefined;
      if (toTop === 'cloud' && from === 'desktop/main.ts') return undefined;
      return 'desktop imports bridge and model; main.ts alone starts cloud/server';
    case 'page':
      if (toTop === 'model') return undefined;
      if (toTop === 'bridge' && area === 'outside') return undefined;
      return 'page imports model, and page/outside alone the bridge';
    case 'cloud':
      return toTop === 'model' ? undefined : 'cloud imports only model';
    default:
      return undefined;
  }
}

/** @type {(from: string, to: string, area: string, toArea: string) => string | undefined} */
function forbiddenInPage(from, to, area, toArea) {
  if (area === toArea) return undefined;
  if (from === 'page/hub/store.ts' && to.endsWith('/state.ts')) return undefined;
  if (from.endsWith('/state.ts')) return 'a state.ts imports only model';
  if (pageOrder.indexOf(toArea) < pageOrder.indexOf(area)) return undefined;
  return `page/${area} stands above page/${toArea} in the list`;
}

/** @type {(from: string, area: string, toArea: string) => string | undefined} */
function forbiddenInDesktop(from, area, toArea) {
  if (from === 'desktop/main.ts' || area === toArea) return undefined;
  if (toArea === 'shell' || toArea === 'windows') return undefined;
  return 'areas of the desktop process share only shell and windows';
}

/**
 * What a file imports: paths from the project's folder, or package names.
 * @param {string} file
 */
function importsOf(file) {
  const text = readFileSync(join(root, file), 'utf8');
  const { module } = parseSync(file, text);
  const found = module.staticImports.map((i) => ({
    name: i.moduleRequest.value,
    typeOnly: i.entries.length > 0 && i.entries.every((e) => e.isType),
  }));
  for (const i of module.staticExports)
    for (const e of i.entries)
      if (e.moduleRequest) found.push({ name: e.moduleRequest.value, typeOnly: e.isType });
  for (const i of module.dynamicImports) {
    const name = /^(['"])(.*)\1$/.exec(text.slice(i.moduleRequest.start, i.moduleRequest.end))?.[2];
    if (name) found.push({ name, typeOnly: false });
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
function sourcesBelow(folder) {
  return readdirSync(join(root, folder), { withFileTypes: true }).flatMap((entry) => {
    const path = join(folder, entry.name);
    if (/^(\.|node_modules$|out$)/.test(entry.name)) return [];
    if (entry.isDirectory()) return sourcesBelow(path);
    return /\.tsx?$/.test(path) ? [path] : [];
  });
}

function main() {
  const files = sourcesBelow('');
  /** @type {Map<string, string[]>} */
  const graph = new Map();
  const problems = [];
  for (const file of files) {
    const area = file.startsWith('page/') ? file.split('/')[1] : undefined;
    if (area && !pageOrder.includes(area))
      problems.push(`${file}: page/${area} is not in the table`);
    const imports = importsOf(file);
    graph.set(
      file,
      imports.map((i) => i.to),
    );
    for (const { to, typeOnly } of imports) {
      const why = forbidden(file, to, typeOnly);
      if (why) problems.push(`${file} imports ${to}: ${why}`);
    }
  }
  problems.push(...cycles(graph).map((c) => `cycle: ${c.join(' -> ')}`));
  for (const p of problems) console.error(p);
  process.exitCode = problems.length ? 1 : 0;
}

/** @type {(graph: Map<string, string[]>) => string[][]} */
function cycles(graph) {
  const done = new Set();
  /** @type {string[]} */
  const path = [];
  /** @type {string[][]} */
  const found = [];
  const visit = (/** @type {string} */ file) => {
    const at = path.indexOf(file);
    if (at >= 0) return void found.push([...path.slice(at), file]);
    if (done.has(file)) return;
    path.push(file);
    for (const to of graph.get(file) ?? []) if (graph.has(to)) visit(to);
    path.pop();
    done.add(file);
  };
  for (const file of graph.keys()) visit(file);
  return found;
}

main();
