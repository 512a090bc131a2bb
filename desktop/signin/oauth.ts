/** The parts of the OAuth 2.0 authorization-code flow that every provider shares. */
import { createHash, randomBytes } from 'node:crypto';
import { net } from 'electron';
import type { TokenAnswer } from '#model/account/google';
import { tryParseJson } from '#model/json';

const VERIFIER_BYTES = 32;
const TIMEOUT_MS = 30_000;

/** A fresh pair for PKCE (RFC 7636), with the method "S256". */
export function createPkcePair(): { readonly verifier: string; readonly challenge: string } {
  const verifier = randomBytes(VERIFIER_BYTES).toString('base64url');
  return { verifier, challenge: createHash('sha256').update(verifier).digest('base64url') };
}

/** Posts a form to a token endpoint. A refusal is an answer too; no error quotes the answer. */
export async function requestTokens(
  endpoint: string,
  form: Readonly<Record<string, string>>,
): Promise<TokenAnswer> {
  const response = await net.fetch(endpoint, {
    method: 'POST',
    headers: { 'Content-Type': 'application/x-www-form-urlencoded' },
    body: new URLSearchParams(form).toString(),
    credentials: 'omit',
    signal: AbortSignal.timeout(TIMEOUT_MS),
  });
  const answer = tryParseJson(await response.text());
  if (typeof answer !== 'object' || answer === null)
    throw new Error(`The token endpoint answered with status ${response.status} and no JSON.`);
  return answer;
}
