import type { PageConfiguration } from '#bridge/configuration';

/**
 * Where the pages may load things from. Text from outside that got past every other guard can then neither run a
 * script nor tell a stranger, by a picture of his, that a guide was opened.
 */
export function contentPolicy(configuration: PageConfiguration | undefined): string {
  const loopback = configuration?.embedded ? ['http://127.0.0.1:*'] : [];
  const signIn = configuration?.cloud?.authDomain;
  const sources = {
    'default-src': ["'self'", 'data:', 'blob:'],
    'script-src': [
      "'self'",
      "'wasm-unsafe-eval'",
      'https://accounts.google.com',
      'https://apis.google.com',
      'https://www.gstatic.com',
      'https://www.googletagmanager.com',
    ],
    'style-src': ["'self'", "'unsafe-inline'"],
    'img-src': [
      "'self'",
      'data:',
      'blob:',
      'https://firebasestorage.googleapis.com',
      'https://i.ytimg.com',
      'https://img.youtube.com',
      ...loopback,
    ],
    'connect-src': ['*', "'self'", 'data:', 'blob:'],
    'worker-src': ["'self'", 'blob:'],
    'frame-src': [
      "'self'",
      'https://accounts.google.com',
      'https://content.googleapis.com',
      'https://docs.google.com',
      'https://www.youtube.com',
      'https://login.microsoftonline.com',
      ...(signIn ? [`https://${signIn}`] : []),
    ],
    'object-src': ["'none'"],
    'base-uri': ["'none'"],
  };
  return Object.entries(sources)
    .map(([kind, allowed]) => `${kind} ${allowed.join(' ')}`)
    .join('; ');
}
