import { pageConfiguration } from './configuration';

const PROBE_TIMEOUT_MS = 3000;

/**
 * Whether the host that the settings name answers at all, whatever its status. By default that is the host of the
 * AI service, so a machine without a network is online for the embedded one.
 */
export async function isOnline(): Promise<boolean> {
  const { connectivityUrl, aiService } = pageConfiguration();
  const host = connectivityUrl ?? aiService?.url;
  // Without a service there is nothing to wait for: the first request says that none is set up.
  if (!host) return true;
  try {
    await fetch(new URL('/generate_204', host), {
      method: 'HEAD',
      mode: 'no-cors',
      cache: 'no-store',
      signal: AbortSignal.timeout(PROBE_TIMEOUT_MS),
    });
    return true;
  } catch (cause) {
    console.warn('[connectivity] The probe got no answer:', cause);
    return false;
  }
}

/** Subscribes to the network's return. Returns the unsubscribe function. */
export function onNetworkReturn(callback: () => void): () => void {
  window.addEventListener('online', callback);
  return () => window.removeEventListener('online', callback);
}
