import { vi } from 'vitest';
import { getCurrentUserToken } from '../../cloud/accounts/accounts';

const TIMEOUT_MS = 10_000;

interface HeldRequest extends PromiseWithResolvers<unknown> {
  readonly payload: unknown;
}

/**
 * A desktop process whose AI requests wait until the test answers them. The test file must call
 * `vi.mock('#page/outside/cloud/accounts/accounts', { spy: true })`.
 */
export function holdAiRequests() {
  const waiting = new Map<string, HeldRequest>();
  const member = (name: string) => (token: unknown, payload: unknown) => {
    // A subscription.
    if (/^on[A-Z]/.test(name)) return () => undefined;
    if (token !== 'token') return Promise.resolve(null);
    const request = { ...Promise.withResolvers(), payload };
    waiting.set(name, request);
    return request.promise;
  };
  vi.mocked(getCurrentUserToken).mockResolvedValue('token');
  vi.stubGlobal('desktopApi', new Proxy({}, { get: (_target, name: string) => member(name) }));
  vi.spyOn(console, 'error').mockImplementation(() => undefined);

  /** Waits for a request of this operation. */
  return async function nextRequest(operation: string): Promise<HeldRequest> {
    const request = await vi.waitUntil(() => waiting.get(operation), TIMEOUT_MS);
    waiting.delete(operation);
    return request;
  };
}
