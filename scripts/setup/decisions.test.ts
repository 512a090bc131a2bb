/*
 * Checks the set-up decisions as plain functions: each test passes in a made-up machine and
 * compares the returned command, environment, message or flags. Nothing is installed or started,
 * so Windows, macOS and Linux cases run on any system. The tests about missing programs use the
 * real requirements table, so a change to its packages, features or install commands can break
 * them.
 */
import { describe, expect, test } from 'vitest';
import { programCandidates } from '../find-program.mjs';
import {
  electronFlags,
  needsOf,
  npmCommand,
  downloadEnvironment,
  relevantRows,
  reportMissing,
  signalAction,
} from './decisions.mjs';
import { isSupportedNode } from './node-version.cjs';
import { requirements } from './requirements.mjs';

const node = 'C:\\Program Files\\nodejs\\node.exe';
const npmBesideNode = 'C:\\Program Files\\nodejs\\node_modules\\npm\\bin\\npm-cli.js';

// A script counts only if it ends in npm-cli.js, so yarn.js falls back to the npm beside Node,
// just as an unset variable does.
test.each([
  ['win32', 'D:\\my npm\\npm-cli.js', [node, 'D:\\my npm\\npm-cli.js']],
  ['win32', undefined, [node, npmBesideNode]],
  ['win32', 'D:\\yarn.js', [node, npmBesideNode]],
  ['linux', undefined, ['npm']],
])('npm runs without a shell on %s, started by %s', (platform, script, command) => {
  expect(npmCommand({ platform, execPath: node, env: { npm_execpath: script } })).toEqual(command);
});

// The empty entry between the two semicolons is dropped, and the quotes around the second folder
// are removed before joining.
test.each([
  ['win32', 'C:\\a;;"C:\\b c"', ['C:\\a\\ffmpeg.exe', 'C:\\b c\\ffmpeg.exe']],
  ['darwin', '/a::/b', ['/a/ffmpeg', '/b/ffmpeg']],
])('programs are looked for on %s', (platform, path, files) => {
  expect(programCandidates('ffmpeg', platform, path)).toEqual(files);
});

test('Node versions', () => {
  const versions = ['12.22.9', '20.18.3', '20.19.0', '21.7.3', '22.11.0', '22.12.0', '24.0.0'];
  expect(versions.filter(isSupportedNode)).toEqual(['20.19.0', '22.12.0', '24.0.0']);
});

// An empty npm setting adds nothing, npm's HTTPS proxy wins over its general one, and a variable
// the user already set, in either case, is left alone.
test.each([
  [{}, {}],
  [{ npm_config_proxy: 'http://p:1', npm_config_noproxy: '' }, { HTTPS_PROXY: 'http://p:1' }],
  [
    {
      npm_config_https_proxy: 'http://s:1',
      npm_config_proxy: 'http://p:1',
      npm_config_noproxy: 'in',
    },
    { HTTPS_PROXY: 'http://s:1', NO_PROXY: 'in' },
  ],
  [{ npm_config_cafile: '/firm.pem' }, { NODE_EXTRA_CA_CERTS: '/firm.pem' }],
  [{ npm_config_cafile: '/firm.pem', NODE_EXTRA_CA_CERTS: '/own.pem' }, {}],
  [{ https_proxy: 'http://own:1', npm_config_https_proxy: 'http://s:1', no_proxy: 'in' }, {}],
])('with %j, Electron is downloaded with %j', (env, added) => {
  expect(downloadEnvironment(env)).toEqual({ ELECTRON_GET_USE_PROXY: 'true', ...added });
});

describe('a machine that lacks programs', () => {
  const desktop = { purpose: 'start', hasElectron: true, hasDisplay: true } as const;

  // Chains the decisions as set-up does: findings give needs, needs select rows, and the selected
  // rows that the machine lacks are reported. A lacked program whose row is not selected therefore
  // goes unreported.
  function report(platform: string, findings: Parameters<typeof needsOf>[0], lacks: string[]) {
    const needs = needsOf(findings);
    const missing = relevantRows(requirements, platform.replace('fedora', 'linux'), needs).filter(
      (row) => lacks.includes(row.programs?.[0] ?? row.library ?? ''),
    );
    // The platform "fedora" exists only in this test: it stands for Linux without apt but with
    // dnf, so the advice comes from a row's own Linux commands.
    const hasApt = platform !== 'fedora';
    return reportMissing(missing, needs, {
      platform: hasApt ? platform : 'linux',
      aptPackage: (row) => (hasApt ? row.apt[0] : undefined),
      findProgram: (name) => name === 'dnf',
    });
  }

  // With Electron and a display the only need is "electron", so lacking Xvfb says nothing; without
  // a display it is an error. Lacking ffmpeg is a warning at start but an error for tests. The two
  // libXt rows share a feature, so they give one warning that names both packages.
  test.each([
    ['linux', desktop, ['chromium', 'zenity', 'Xvfb', 'jq'], undefined, []],
    ['linux', desktop, ['libXt.so.6', 'libXtst.so.6'], undefined, [/clicks.*libxt6t64 libxtst6$/]],
    ['linux', desktop, ['libnss3.so'], /install .* libnss3$/, []],
    ['linux', { ...desktop, hasElectron: false }, ['chromium', 'libnss3.so'], / chromium$/, []],
    ['linux', { ...desktop, hasDisplay: false }, ['Xvfb', 'ffmpeg'], / xvfb$/, [/ ffmpeg$/]],
    ['linux', { ...desktop, purpose: 'test' }, ['ffmpeg', 'jq'], / ffmpeg jq$/, []],
    ['fedora', desktop, ['ffmpeg'], undefined, [/RPM Fusion.* dnf install .*ffmpeg$/]],
    ['fedora', desktop, ['libXtst.so.6'], undefined, [/package manager\.$/]],
    ['darwin', desktop, ['ffmpeg', 'libnss3.so'], undefined, [/brew install ffmpeg$/]],
    ['win32', desktop, ['ffmpeg', 'libXt.so.6'], undefined, [/winget install \S+$/]],
  ] as const)('%s, %j, without %j', (platform, findings, lacks, error, warnings) => {
    const found = report(platform, findings, [...lacks]);
    // An undefined expectation becomes a pattern that matches only empty text, so an unexpected
    // error fails the test.
    expect(found.error ?? '').toMatch(error ?? /^$/);
    expect(found.warnings).toEqual(warnings.map((warning) => expect.stringMatching(warning)));
  });
});

describe("Electron's flags", () => {
  // A regular file with mode 755, owned by an ordinary user and without the setuid bit. The quote
  // in its path exercises the shell quoting.
  const helper = { path: "/home/o'k/chrome-sandbox", uid: 1000, mode: 0o100755 };
  const ubuntu = {
    platform: 'linux',
    hasX11: true,
    isRoot: false,
    userNamespacesRestricted: true,
    helper,
    args: [],
  };
  const x11 = '--ozone-platform=x11';

  // The helper needs both root as owner and mode bits 4755: the cases lack both, then only the
  // setuid bit, then only the owner.
  test.each([helper, { ...helper, uid: 0 }, { ...helper, mode: 0o104755 }])(
    'stops with the line to type when the helper is %j',
    (found) => {
      const path = `'/home/o'\\''k/chrome-sandbox'`;
      expect(electronFlags({ ...ubuntu, helper: found })).toEqual({
        error: expect.stringContaining(`sudo chown root:root ${path} && sudo chmod 4755 ${path}`),
      });
    },
  );

  // Each change alone is enough to avoid the error. Running as root is decided before the helper
  // is looked at, so that case starts without a sandbox and with a notice.
  test.each([
    [{ helper: { ...helper, uid: 0, mode: 0o104755 } }, { flags: [x11] }],
    [{ userNamespacesRestricted: false }, { flags: [x11] }],
    [{ args: ['--no-sandbox'] }, { flags: [x11] }],
    [{ args: ['--no-sandbox'], hasX11: false }, { flags: [] }],
    [{ platform: 'darwin' }, { flags: [] }],
    [{ isRoot: true }, { flags: [x11, '--no-sandbox'], notice: expect.any(String) }],
  ])('starts with %j', (change, launch) => {
    expect(electronFlags({ ...ubuntu, ...change })).toEqual(launch);
  });
});

test('one Ctrl+C that arrives twice is forwarded once, and a later one kills', () => {
  // The first signal has no elapsed time; 5 ms falls within the 500 ms that count as the same key
  // press, and 2000 ms does not.
  expect([undefined, 5, 2000].map(signalAction)).toEqual(['forward', 'ignore', 'kill']);
});
