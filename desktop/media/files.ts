import { win32 } from 'node:path';
import { messageOf } from '#model/errors';

/** The last part of a name from a page, with either kind of separator. */
export function baseName(name: string | undefined, fallback: string): string {
  // The leading separator keeps "c:clip" from being read as a drive and a name.
  const base = win32.basename(`.\\${name ?? ''}`);
  return /^\.*$/.test(base) ? fallback : base;
}

/** A base name that is valid on every system. */
export function safeFileName(name: string | undefined, fallback: string): string {
  return baseName(name, fallback).replace(/[:*?"<>|]/g, '-');
}

export function withoutExtension(name: string): string {
  return name.replace(/\.\w+$/, '');
}

export function decodeDataUrl(url: string): Buffer {
  return Buffer.from(url.replace(/^data:image\/[a-z]+;base64,/i, ''), 'base64');
}

/** Awaits a file operation; its error gets the context as a prefix. */
export async function withContext<T>(context: string, operation: Promise<T>): Promise<T> {
  try {
    return await operation;
  } catch (cause) {
    throw new Error(`${context}: ${messageOf(cause)}`, { cause });
  }
}

/** FFmpeg and yt-dlp both read "%" in an output path as the start of a placeholder. */
export function escapePlaceholders(path: string): string {
  return path.replaceAll('%', '%%');
}
