/*
 * Builds policies from small configurations and picks sources out of them with regular
 * expressions, to check which remote scripts and pictures they admit.
 */
import { expect, test } from 'vitest';
import { contentPolicy } from './content-policy';

test('remote scripts are blocked, except analytics when the project uses it', () => {
  const cloud = { apiKey: 'k', authDomain: 'd', projectId: 'p' };
  const scriptsOf = (configuration: Parameters<typeof contentPolicy>[0]) =>
    /script-src ([^;]*)/.exec(contentPolicy(configuration))?.[1];
  // The pattern would also catch `'unsafe-inline'` and wildcards, but lets `'wasm-unsafe-eval'`
  // through.
  expect(scriptsOf({ cloud })).not.toMatch(/http|inline|\*/);
  expect(scriptsOf({ cloud: { ...cloud, measurementId: 'm' } })?.match(/https?:\S+/g)).toEqual([
    'https://www.googletagmanager.com',
  ]);
});

test("pictures may come from no local port but the cloud's", () => {
  const cloud = { apiKey: 'k', authDomain: 'd', projectId: 'p' };
  const policy = contentPolicy({ cloud, embedded: { auth: 1, firestore: 2 } });
  // A wildcard port would match this pattern too, and so fail the comparison.
  expect(policy.match(/127\.0\.0\.1:[\d*]+/g)).toEqual(['127.0.0.1:1', '127.0.0.1:2']);
});

test("published pictures may come from the project's own bucket only", () => {
  const cloud = { apiKey: 'k', authDomain: 'd', projectId: 'p', storageBucket: 'own.app' };
  const storageIn = (policy: string) => policy.match(/https:\/\/firebasestorage\S*/g);
  expect(storageIn(contentPolicy({ cloud }))).toEqual([
    'https://firebasestorage.googleapis.com/v0/b/own.app/',
  ]);
  // Embedded ports leave the bucket out even though one is configured; a project without a bucket
  // gets no storage source either.
  expect(storageIn(contentPolicy({ cloud, embedded: { auth: 1, firestore: 2 } }))).toBeNull();
  expect(storageIn(contentPolicy({ cloud: { ...cloud, storageBucket: undefined } }))).toBeNull();
});
