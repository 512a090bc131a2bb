import { expect, test } from 'vitest';
import { contentPolicy } from './content-policy';

test('remote scripts are blocked, except analytics when the project uses it', () => {
  const cloud = { apiKey: 'k', authDomain: 'd', projectId: 'p' };
  const scriptsOf = (configuration: Parameters<typeof contentPolicy>[0]) =>
    /script-src ([^;]*)/.exec(contentPolicy(configuration))?.[1];
  expect(scriptsOf({ cloud })).not.toMatch(/http|inline|\*/);
  expect(scriptsOf({ cloud: { ...cloud, measurementId: 'm' } })?.match(/https?:\S+/g)).toEqual([
    'https://www.googletagmanager.com',
  ]);
});

test("pictures may come from no local port but the cloud's", () => {
  const cloud = { apiKey: 'k', authDomain: 'd', projectId: 'p' };
  const policy = contentPolicy({ cloud, embedded: { auth: 1, firestore: 2 } });
  expect(policy.match(/127\.0\.0\.1:[\d*]+/g)).toEqual(['127.0.0.1:1', '127.0.0.1:2']);
});
