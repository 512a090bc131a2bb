// npm test: types, lint, then the tests from the quick ones to the journeys. Ends with the sum of all tests.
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
let broken = false;

/** @type {(name: string, command: string, args: string[]) => void} */
function step(name, command, args) {
  const started = Date.now();
  const { status } = spawnSync(command, args, {
    cwd: root,
    stdio: ['ignore', 'inherit', 'inherit'],
    env: { ...process.env, PATH: `${root}node_modules/.bin:${process.env.PATH}` },
  });
  broken ||= status !== 0;
  console.log(
    `${name}: ${status === 0 ? 'good' : 'FAILED'}, ${Math.round((Date.now() - started) / 1000)} s\n`,
  );
}

/** @type {(project: string) => void} */
function tests(project) {
  rmSync(results, { force: true });
  const reporters = ['--reporter=default', '--reporter=json', `--outputFile.json=${results}`];
  step(`${project} tests`, 'vitest', ['run', '--project', project, ...reporters]);
  try {
    const sum = JSON.parse(readFileSync(results, 'utf8'));
    passed += sum.numPassedTests;
    failed += sum.numFailedTests;
  } catch {
    broken = true; // The runner itself broke down before it could say anything.
  }
}

step('types', 'npm', ['run', '-s', 'types']);
step('lint', 'npm', ['run', '-s', 'lint']);
tests('unit');
tests('page');
tests('e2e');
tests('recording');

console.log(`${passed} passed, ${failed} failed`);
process.exit(broken || failed ? 1 : 0);
