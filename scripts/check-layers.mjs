// Checks the import rules between folders. Fails on an unlisted folder, a forbidden import or a cycle.
import { importsOf, sourcesBelow } from './imports.mjs';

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

const testFile = /\.test\.tsx?$|\/testing\//;
const outsideOnly = /^(firebase|idb|electron)(\/|$)/;
const reactOrZustand = /^(react|react-dom|zustand)(\/|$)/;
const documentWriter = /^page\/export\/(pdf|docx|pptx|html|tutorial|markdown)\//;
const areaWithStore = /^page\/(hub|session|guides)\//;

/**
 * Returns why `from` may not import `to`, or undefined if it may. Both are paths from the project's root, or package names.
 * @param {string} from
 * @param {string} to
 * @param {boolean} typeOnly
 * @returns {string | undefined}
 */
function forbidden(from, to, typeOnly) {
  const [top, area] = from.split('/');
  const [toTop, toArea] = to.split('/');
  const isTest = testFile.test(from);
  const isProjectFile =
    /^(model|bridge|desktop|page|cloud|standin|locales|e2e|bench|scripts)\//.test(to);
  const usesReact = reactOrZustand.test(to) || to.endsWith('.tsx');
  if (top === 'model' && usesReact) return 'model uses no React and no store';
  if (documentWriter.test(from) && !isTest && (usesReact || areaWithStore.test(to)))
    return 'a document writer uses no React and no store: records in, file out';
  if (!isProjectFile) {
    if (top === 'page' && area !== 'outside' && !isTest && outsideOnly.test(to))
      return 'only page/outside may use the bridge, Firebase and page storage';
    return undefined;
  }
  if (toTop === 'standin' && !isTest && !['standin', 'scripts', 'e2e', 'bench'].includes(top ?? ''))
    return 'only start-up scripts, tests and benchmarks import standin';
  if (toTop === 'standin' && isTest) return undefined;
  if (toTop === 'locales' || top === toTop) {
    if (top === 'page' && toTop === 'page') return forbiddenInPage(area ?? '', toArea ?? '');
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
      return 'desktop imports bridge and model; only main.ts imports cloud/server';
    case 'page':
      if (toTop === 'model') return undefined;
      if (toTop === 'bridge' && area === 'outside') return undefined;
      return 'page imports only model; page/outside may also import bridge';
    case 'cloud':
      return toTop === 'model' ? undefined : 'cloud imports only model';
    default:
      return undefined;
  }
}

/** @type {(area: string, toArea: string) => string | undefined} */
function forbiddenInPage(area, toArea) {
  if (area === toArea) return undefined;
  if (pageOrder.indexOf(toArea) < pageOrder.indexOf(area)) return undefined;
  return `page/${area} may import only the folders before it in pageOrder`;
}

/** @type {(from: string, area: string, toArea: string) => string | undefined} */
function forbiddenInDesktop(from, area, toArea) {
  if (from === 'desktop/main.ts' || area === toArea) return undefined;
  if (toArea === 'shell' || toArea === 'windows') return undefined;
  return 'areas of the desktop process share only shell and windows';
}

/**
 * A write that bypasses `page/guides` would be erased by the next save of the open guide.
 * @type {(from: string, to: string, names: string[]) => string | undefined}
 */
function forbiddenWriter(from, to, names) {
  if (to !== 'page/guides/store.ts' || !from.startsWith('page/')) return undefined;
  if (from.startsWith('page/guides/') || testFile.test(from)) return undefined;
  const writer = names.find((name) => !/^((get|is)[A-Z]|sweepMedia$)/.test(name));
  return writer && `only page/guides may use ${writer}`;
}

function main() {
  const files = sourcesBelow('');
  /** @type {Map<string, string[]>} */
  const graph = new Map();
  const problems = [];
  for (const file of files) {
    const area = file.startsWith('page/') ? file.split('/')[1] : undefined;
    if (area && !pageOrder.includes(area))
      problems.push(`${file}: page/${area} is missing from pageOrder`);
    const imports = importsOf(file);
    // JSX imports React implicitly.
    if (file.endsWith('.tsx'))
      imports.push({ name: 'react', names: [], to: 'react', typeOnly: false });
    graph.set(
      file,
      imports.map(({ to }) => to),
    );
    for (const { to, names, typeOnly } of imports) {
      const reason = forbidden(file, to, typeOnly) ?? forbiddenWriter(file, to, names);
      if (reason) problems.push(`${file} imports ${to}: ${reason}`);
    }
  }
  problems.push(...cycles(graph).map((cycle) => `cycle: ${cycle.join(' -> ')}`));
  for (const problem of problems) console.error(problem);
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
