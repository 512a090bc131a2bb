import type { PageConfiguration } from '#bridge/configuration';

/**
 * Where the pages may load things from. Text from outside that got past every other guard can then neither run a
 * script nor tell a stranger, by a picture of his, that a guide was opened.
 */
export function contentPolicy(configuration: PageConfiguration | undefined): string {
  const loopback = configuration?.embedded ? ['http://127.0.0.1:*'] : [];
  const signIn = configuration?.cloud?.authDomain;
  const analytics = configuration?.cloud.measurementId ? ['https://www.googletagmanager.com'] : [];
  const sources = {
    'default-src': ["'self'", 'data:', 'blob:'],
    // A script from elsewhere could use the bridge. Only analytics needs one, where a project has it.
    'script-src': ["'self'", "'wasm-unsafe-eval'", ...analytics],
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
