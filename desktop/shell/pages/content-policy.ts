import type { PageConfiguration } from '#bridge/configuration';
import { publicYoutubeHosts } from '#model/guide/steps/youtube-link';

/**
 * Builds the Content Security Policy. Untrusted text that gets past sanitizing can then neither run a script
 * nor load a tracking image.
 */
export function contentPolicy(configuration: PageConfiguration | undefined): string {
  // Only the cloud's own ports: a picture in a guide must not send requests to other local programs.
  const ports = Object.values(configuration?.embedded ?? {});
  const loopback = ports.map((port) => `http://127.0.0.1:${port}`);
  const signIn = configuration?.cloud?.authDomain;
  // Anybody can have a bucket on this host, and see who loads a picture from it.
  const bucket = configuration?.embedded ? undefined : configuration?.cloud.storageBucket;
  const storage = bucket ? [`https://firebasestorage.googleapis.com/v0/b/${bucket}/`] : [];
  const analytics = configuration?.cloud.measurementId ? ['https://www.googletagmanager.com'] : [];
  const youtube = configuration?.youtubeHosts ?? publicYoutubeHosts;
  const sources = {
    'default-src': ["'self'", 'data:', 'blob:'],
    // A remote script could use the bridge. Only analytics needs one, if the project uses it.
    'script-src': ["'self'", "'wasm-unsafe-eval'", ...analytics],
    'style-src': ["'self'", "'unsafe-inline'"],
    'img-src': [
      "'self'",
      'data:',
      'blob:',
      ...storage,
      'https://i.ytimg.com',
      youtube.thumbnails,
      ...loopback,
    ],
    'connect-src': ['*', "'self'", 'data:', 'blob:'],
    'worker-src': ["'self'", 'blob:'],
    'frame-src': [
      "'self'",
      'https://accounts.google.com',
      'https://content.googleapis.com',
      'https://docs.google.com',
      youtube.site,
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
