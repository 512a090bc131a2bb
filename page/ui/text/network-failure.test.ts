import { expect, test } from 'vitest';
import en from '#locales/en.json';
import { explainNetworkErrors, reasonOf } from './network-failure';

const { notFound, noAnswer, insecure } = en.connection;
const offline = en.auth.errorNetworkRequestFailed;

const messages: readonly [message: string, shown: string][] = [
  ['net::ERR_CONNECTION_REFUSED', `${noAnswer} (ERR_CONNECTION_REFUSED)`],
  [
    "Could not read the page: ERR_NAME_NOT_RESOLVED (-105) loading 'https://firm.example/a'",
    `Could not read the page: ${notFound} (ERR_NAME_NOT_RESOLVED)`,
  ],
  ['net::ERR_CERT_AUTHORITY_INVALID', `${insecure} (ERR_CERT_AUTHORITY_INVALID)`],
  ['net::ERR_INTERNET_DISCONNECTED', `${offline} (ERR_INTERNET_DISCONNECTED)`],
  ['net::ERR_FAILED', `${offline} (ERR_FAILED)`],
  [
    'FTP Connection Failed: connect ECONNREFUSED 127.0.0.1:21 (control socket)',
    `FTP Connection Failed: ${noAnswer} (ECONNREFUSED 127.0.0.1:21)`,
  ],
  ['getaddrinfo ENOTFOUND ftp.firm.example', `${notFound} (ENOTFOUND ftp.firm.example)`],
  ['read ECONNRESET', `${noAnswer} (ECONNRESET)`],
  ['getaddrinfo EAI_AGAIN firm.example', `${offline} (EAI_AGAIN firm.example)`],
  ['Failed to fetch', offline],
  ['Request failed with error: TypeError: Failed to fetch', offline],
  ['Not saved: Failed to fetch (firm.example)', `Not saved: ${offline}`],
  ['Firebase: Error (auth/network-request-failed).', `${offline} (auth/network-request-failed)`],
  ['terminated', noAnswer],
  ['net::ERR_CONTENT_LENGTH_MISMATCH', `${noAnswer} (ERR_CONTENT_LENGTH_MISMATCH)`],
  // Not the network's.
  ['The worker was terminated', 'The worker was terminated'],
  ['Failed to fetch usage data.', 'Failed to fetch usage data.'],
  ['net::ERR_FILE_NOT_FOUND', 'net::ERR_FILE_NOT_FOUND'],
  ['ENOSPC: no space left on device', 'ENOSPC: no space left on device'],
  ['ERROR: EVERYTHING failed', 'ERROR: EVERYTHING failed'],
];

test.each(messages)('%s', (message, shown) => {
  expect(explainNetworkErrors(message)).toBe(shown);
  // It may pass here twice on its way to the screen.
  expect(explainNetworkErrors(shown)).toBe(shown);
});

test('a failure names the network when that is its cause, and else keeps its message', () => {
  const wrapped = (cause: unknown) => reasonOf(new Error('No answer of the AI.', { cause }));
  expect(wrapped(new Error('net::ERR_TIMED_OUT'))).toBe(`${noAnswer} (ERR_TIMED_OUT)`);
  expect(wrapped(new Error('Quota'))).toBe('No answer of the AI.');
  expect(reasonOf('Failed to fetch')).toBe(offline);
});
