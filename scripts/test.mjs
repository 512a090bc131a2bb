// npm test: types, lint, then the tests from fastest to slowest. Prints the failed ones and the
// totals last, so that the end of a long log says what is wrong.
import { spawnSync } from 'node:child_process';
import { mkdirSync, readFileSync, rmSync } from 'node:fs';
import { join, relative } from 'node:path';
import { fileURLToPath } from 'node:url';
import { setUpToTest } from './setup.mjs';

const root = fileURLToPath(new URL('..', import.meta.url));
const results = join(root, '.cache/results.json');
setUpToTest();
mkdirSync(join(root, '.cache'), { recursive: true });

/** @type {string[]} */
const failures = [];
let passed = 0;
let failed = 0;

/** @type {(name: string, command: string, args: string[]) => void} */
function runStep(name, command, args) {
  const started = Date.now();
  const { status } = spawnSync(command, args, {
    cwd: root,
    stdio: ['ignore', 'inherit', 'inherit'],
    env: { ...process.env, PATH: `${root}node_modules/.bin:${process.env.PATH}` },
  });
  if (status !== 0) failures.push(`${name} FAILED`);
  console.log(
    `${name}: ${status === 0 ? 'ok' : 'FAILED'}, ${Math.round((Date.now() - started) / 1000)} s\n`,
  );
}

/**
 * Without the lines of a stack trace that lie outside this repository: some places keep only a log's end.
 * @type {(message: string) => string}
 */
const shorten = (message) => message.replace(/^ +at .*(node_modules|node:).*\n?/gm, '').trimEnd();

/** @type {(project: string) => void} */
function runTests(project) {
  rmSync(results, { force: true });
  const reporters = ['--reporter=default', '--reporter=json', `--outputFile.json=${results}`];
  runStep(`${project} tests`, 'vitest', ['run', '--project', project, ...reporters]);
  try {
    const totals = JSON.parse(readFileSync(results, 'utf8'));
    passed += totals.numPassedTests;
    failed += totals.numFailedTests;
    for (const file of totals.testResults) {
      const path = relative(root, file.name);
      if (file.status === 'failed' && file.message) failures.push(`${path}: ${file.message}`);
      for (const { status, fullName, failureMessages } of file.assertionResults)
        if (status === 'failed')
          failures.push(`${path}: ${fullName}\n${failureMessages.map(shorten).join('\n')}`);
    }
  } catch {
    failures.push(`The ${project} tests ended without results.`);
  }
}

runStep('types', 'npm', ['run', '-s', 'types']);
runStep('lint', 'npm', ['run', '-s', 'lint']);
runTests('unit');
runTests('page');
runTests('e2e');
runTests('recording');

if (failures.length) console.log(`${failures.join('\n\n')}\n`);
console.log(`${passed} passed, ${failed} failed`);
process.exit(failures.length ? 1 : 0);
