import type { TextKey } from '#locales/translate';
import { messageOf } from '#model/errors';
import { currentTranslation } from './translation';

/** By the codes of Chromium and Node. */
const sentences: readonly (readonly [codes: RegExp, sentence: TextKey])[] = [
  [/^(ERR_NAME_|ENOTFOUND)/, 'connection.notFound'],
  [
    /^(ERR_CONNECTION_|ERR_TIMED_OUT|ERR_EMPTY_RESPONSE|ERR_INCOMPLETE_CHUNKED|ERR_CONTENT_LENGTH_MISMATCH|ERR_HTTP2_|ERR_ADDRESS_UNREACHABLE|ECONN|ETIMEDOUT|EHOSTUNREACH|EPIPE)/,
    'connection.noAnswer',
  ],
  [/^(ERR_CERT_|ERR_SSL_)/, 'connection.insecure'],
  [
    /^(ERR_FAILED|ERR_INTERNET_DISCONNECTED|ERR_NETWORK_|ERR_PROXY_|ERR_TUNNEL_|ENETUNREACH|EAI_AGAIN|auth\/network)/,
    'auth.errorNetworkRequestFailed',
  ],
];

/**
 * How a code stands in an error's message, with what surrounds it. A code in brackets belongs to a sentence that
 * explains it.
 */
const codes = [
  /(?<!\()(?:net::)?\b(ERR_[A-Z\d_]+)(?: \(-\d+\))?(?: (?:at|loading) '?\w+:\S+)?/g,
  /(?<!\()\b(?:connect|getaddrinfo) (E[A-Z_]+ \S+)(?: \(\w+ socket\))?/g,
  /(?<!\()\b(?:(?:read|write) )?(E[A-Z]{4,}_?[A-Z]*)\b(?: \(\w+ socket\))?/g,
  /Firebase: [^(]*\((auth\/network-request-failed)\)\.?/g,
];

/** What `fetch` says in Chromium, with the host in newer versions, and in Node; the database client adds a prefix. */
const failedFetch =
  /\b(?:Request failed with error: )?(?:TypeError: )?(?:Failed to fetch|fetch failed)(?: \([^)]*\))?(?=$|[.;])/g;

/** What Node says of an answer that broke off. */
const brokenAnswer = /^(?:TypeError: )?terminated$/;

/** What the database client says of a document that it can neither fetch nor find in its cache. */
const missedRead = /\bFailed to get documents? (?:because the client is offline|from server)\b.*/g;

/** Puts a sentence in the user's language in the place of each network error. Its code follows, for the support. */
export function explainNetworkErrors(message: string): string {
  const { t } = currentTranslation();
  const explain = (text: string, code: string) => {
    const sentence = sentences.find(([pattern]) => pattern.test(code))?.[1];
    return sentence ? `${t(sentence)} (${code})` : text;
  };
  return codes
    .reduce((text, pattern) => text.replace(pattern, explain), message)
    .replace(failedFetch, () => t('auth.errorNetworkRequestFailed'))
    .replace(brokenAnswer, () => t('connection.noAnswer'))
    .replace(missedRead, () => t('auth.errorNetworkRequestFailed'));
}

/** The message of anything that was thrown, for the user. Where the network is the cause, it says that instead. */
export function reasonOf(error: unknown): string {
  return networkCauseOf(error) ?? messageOf(error);
}

function networkCauseOf(error: unknown): string | undefined {
  const message = messageOf(error);
  const explained = explainNetworkErrors(message);
  if (explained !== message) return explained;
  return error instanceof Error && error.cause ? networkCauseOf(error.cause) : undefined;
}
