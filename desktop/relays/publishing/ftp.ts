import { posix } from 'node:path';
import { Readable } from 'node:stream';
import type { Client } from 'basic-ftp';
import type { FtpPublishRequest } from '#bridge/publishing';
import { messageOf } from '#model/errors';
import { log } from '../../shell/log';

/** A failure whose message is ready for the user. */
class FtpFailure extends Error {}

/** Stores one file over plain FTP, replacing one of the same name. Returns its public URL, if there is one. */
export async function publishViaFtp(
  request: FtpPublishRequest,
  signal: AbortSignal,
): Promise<string | null> {
  const client = new (await import('basic-ftp')).Client();
  const disconnect = () => client.close();
  signal.addEventListener('abort', disconnect);
  try {
    await upload(client, request);
    log('FTP Upload Successful');
    return publicUrlOf(request);
  } catch (cause) {
    if (cause instanceof FtpFailure) throw cause;
    log(`FTP Unexpected Error: ${messageOf(cause)}`);
    throw new Error(`FTP Error: ${messageOf(cause)}`, { cause });
  } finally {
    await quit(client);
    signal.removeEventListener('abort', disconnect);
  }
}

async function upload(
  client: Client,
  { settings, fileName, content }: FtpPublishRequest,
): Promise<void> {
  const { port, username: user, pass: password } = settings;
  const host = hostNameOf(settings.host);
  const path = posix.join(settings.remotePath, fileName);
  // A line break would end the command, and begin another.
  if (/[\r\n\0]/.test(user + password + path))
    throw new Error('The login and the path must not contain line breaks.');
  if (fileName.includes('/')) throw new Error('The file name must not contain a slash.');
  try {
    await client.access({ host, port, user, password });
  } catch (cause) {
    log(`FTP Connection Error: ${messageOf(cause)}`);
    throw new FtpFailure(`FTP Connection Failed: ${messageOf(cause)}`, { cause });
  }
  try {
    await client.uploadFrom(Readable.from([Buffer.from(content)]), path);
  } catch (cause) {
    log(`FTP Error: ${messageOf(cause)}`);
    throw new FtpFailure(`FTP Upload Failed: ${messageOf(cause)}`, { cause });
  }
}

function hostNameOf(typed: string): string {
  const [host] = typed
    .trim()
    .replace(/^[a-z]+:\/\//i, '')
    .split('/');
  if (host) return host;
  throw new FtpFailure(`Invalid host provided: "${typed}". Could not extract a valid hostname.`);
}

/** The client's `close` only drops the socket. */
async function quit(client: Client): Promise<void> {
  if (!client.closed) await Promise.allSettled([client.send('QUIT')]);
  client.close();
}

function publicUrlOf({ settings, fileName }: FtpPublishRequest): string | null {
  const typed = settings.publicUrl?.trim();
  if (!typed) return null;
  // Servers redirect from HTTP to HTTPS, and not back.
  const folderUrl = /^https?:\/\//i.test(typed) ? typed : `http://${typed}`;
  return folderUrl.replace(/\/?$/, '/') + encodeURIComponent(fileName);
}
