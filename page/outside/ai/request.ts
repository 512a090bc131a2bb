import type { AiOperation } from '#bridge/ai';
import type { AiPayloads } from '#model/ai/protocol';
import { getCurrentUserToken } from '../cloud/accounts/accounts';
import { desktop } from '../desktop';
import { AiSetupError, isAiUnavailable, toAiError } from './availability';

/** Returns a freshly refreshed ID token. Throws if nobody is signed in. */
export async function requireToken(): Promise<string> {
  const token = await getCurrentUserToken();
  if (!token) throw new Error('Authentication token is missing. Please log in again.');
  return token;
}

interface Request<Operation extends AiOperation, Result> {
  readonly payload: AiPayloads[Operation];
  readonly read: (answer: unknown) => Result | Promise<Result>;
  /** Handles a failure of the service or of `read`, but neither a missing token nor a cancellation. */
  readonly onFailure?: (error: unknown) => Result;
  readonly signal: AbortSignal | undefined;
}

type Send = (token: string, payload: unknown, signal?: AbortSignal) => Promise<unknown>;

/** Sends one operation with a fresh token, and reads its answer. */
export async function request<Operation extends AiOperation, Result>(
  operation: Operation,
  { payload, read, onFailure, signal }: Request<Operation, Result>,
): Promise<Result> {
  signal?.throwIfAborted();
  const token = await requireToken();
  try {
    const send = desktop[operation] as Send;
    const result = await read(await send(token, payload, signal));
    signal?.throwIfAborted();
    return result;
  } catch (cause) {
    const error = reportFailure(operation, cause, signal);
    if (onFailure) return onFailure(error);
    throw error;
  }
}

/** Logs a failure and returns the error for the caller. A cancellation is thrown instead. */
export function reportFailure(operation: string, cause: unknown, signal?: AbortSignal): unknown {
  signal?.throwIfAborted();
  const error = toAiError(cause);
  if (isAiUnavailable(error)) console.info(`[AI] ${operation} is not offered by the service.`);
  else console.error(`[AI] ${operation} failed:`, error);
  return error;
}

/** An `onFailure` that replaces the error by a fixed message, unless it says what is wrong with the set-up. */
export function failWith(message: string): (error: unknown) => never {
  return (cause) => {
    throw cause instanceof AiSetupError ? cause : new Error(message, { cause });
  };
}
