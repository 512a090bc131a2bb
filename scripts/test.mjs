// npm test: types, lint, then the tests from fastest to slowest. Prints the totals last.
import { spawnSync } from 'node:child_process';
import { mkdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { setUpToTest } from './setup.mjs';

const root = fileURLToPath(new URL('..', import.meta.url));
const results = join(root, '.cache/results.json');
setUpToTest();
mkdirSync(join(root, '.cache'), { recursive: true });

let passed = 0;
let failed = 0;
let hasFailedStep = false;

/** @type {(name: string, command: string, args: string[]) => void} */
function runStep(name, command, args) {
  const started = Date.now();
  const { status } = spawnSync(command, args, {
    cwd: root,
    stdio: ['ignore', 'inherit', 'inherit'],
    env: { ...process.env, PATH: `${root}node_modules/.bin:${process.env.PATH}` },
  });
  hasFailedStep ||= status !== 0;
  console.log(
    `${name}: ${status === 0 ? 'ok' : 'FAILED'}, ${Math.round((Date.now() - started) / 1000)} s\n`,
  );
}

/** @type {(project: string) => void} */
function runTests(project) {
  rmSync(results, { force: true });
  const reporters = ['--reporter=default', '--reporter=json', `--outputFile.json=${results}`];
  runStep(`${project} tests`, 'vitest', ['run', '--project', project, ...reporters]);
  try {
    const totals = JSON.parse(readFileSync(results, 'utf8'));
    passed += totals.numPassedTests;
    failed += totals.numFailedTests;
  } catch {
    hasFailedStep = true; // The runner crashed before it wrote its results.
  }
}

runStep('types', 'npm', ['run', '-s', 'types']);
runStep('lint', 'npm', ['run', '-s', 'lint']);
runTests('unit');
runTests('page');
runTests('e2e');
runTests('recording');

console.log(`${passed} passed, ${failed} failed`);
process.exit(hasFailedStep || failed ? 1 : 0);
