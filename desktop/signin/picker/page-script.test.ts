import { afterEach, expect, test, vi } from 'vitest';
import type { ApiLoader, PickerEvent } from './google-picker';

const QUERY = '?accessToken=token&developerKey=key';
const workingLoader: ApiLoader = { load: (_modules, { callback }) => callback() };

/** Google's picker module, whose picker reports `events` as soon as it has a callback. */
function pickerReporting(...events: readonly PickerEvent[]) {
  // Any property read on the builder gives a method that returns the builder, so the page's whole
  // chain of setters works without listing them.
  const methodOf = (_target: object, name: string | symbol) => (argument: unknown) => {
    if (name === 'setCallback' && typeof argument === 'function')
      for (const event of events) argument(event);
    return builder;
  };
  const builder: object = new Proxy({}, { get: methodOf });
  // An ordinary function, since an arrow function cannot be called with `new`. The object it
  // returns replaces the new instance.
  function Builder() {
    return builder;
  }
  const Action = { PICKED: 'picked', CANCEL: 'cancel' };
  return { DocsView: Builder, PickerBuilder: Builder, Feature: {}, Action };
}

/** Runs the script, and returns the results that it sent. */
async function resultsOf({ search = QUERY, gapi = workingLoader, picker = {} }) {
  const results: unknown[] = [];
  vi.stubGlobal('desktopApi', { sendPickerResult: (result: unknown) => results.push(result) });
  vi.stubGlobal('document', { getElementById: () => null });
  vi.stubGlobal('location', { search });
  vi.stubGlobal('gapi', gapi);
  vi.stubGlobal('google', { picker });
  // Without this, a second import would reuse the loaded module and run nothing.
  vi.resetModules();
  await import('./page-script');
  return results;
}

afterEach(() => void vi.unstubAllGlobals());

test.each([
  ['no developer key', { search: '?accessToken=token' }, { error: 'Auth information missing' }],
  [
    'modules that fail to load',
    { gapi: { load: (_modules, { onerror }) => onerror() } satisfies ApiLoader },
    { error: 'Could not load GAPI picker library.' },
  ],
  ['a broken module', {}, { error: expect.stringMatching(/^Failed to build picker: ./) }],
  [
    'an error of the picker',
    { picker: pickerReporting({ error: { message: 'Invalid key.' } }) },
    { error: 'Google Picker error: Invalid key.' },
  ],
  [
    'a cancellation after a notice',
    { picker: pickerReporting({ action: 'loaded' }, { action: 'cancel' }) },
    null,
  ],
])('%s gives exactly one result', async (_name, situation, result) => {
  expect(await resultsOf(situation)).toEqual([result]);
});
