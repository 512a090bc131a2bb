import { expect, test } from 'vitest';
import { isNewerVersion, parseVersionManifest } from './version-manifest';

test.each([
  ['8.10.0', '8.9.0', true],
  ['9.0.0', '10.0.0', false],
  ['8.6.0', '8.6.0', false],
  ['8.6.1', '8.6.0', true],
  ['8.5.9', '8.6.0', false],
])('%s is newer than %s: %s', (candidate, running, expected) => {
  expect(isNewerVersion(candidate, running)).toBe(expected);
});

const manifest = { version: '2.0.0', downloadUrl: 'https://example.org/get' };

test.each([
  null,
  '2.0.0',
  { version: '2.0.0' },
  { ...manifest, version: 2 },
  { ...manifest, version: 'latest' },
  { ...manifest, downloadUrl: 'file:///bin/sh' },
  { ...manifest, downloadUrl: 'mailto:a@example.org' },
])('%j is not a manifest', (data) => {
  expect(parseVersionManifest(data)).toBeUndefined();
});

test('release notes are kept only as a web address', () => {
  const notesUrl = 'https://example.org/notes';
  expect(parseVersionManifest({ ...manifest, notesUrl })).toEqual({ ...manifest, notesUrl });
  expect(parseVersionManifest({ ...manifest, notesUrl: 'ftp://example.org' })).toEqual(manifest);
});
