import { currentTranslation } from '#page/ui/text/translation';

/**
 * What Chromium says when the disk has no room: for records, on opening a database, and for Blobs. Then what the
 * desktop process and FFmpeg say.
 */
const messages =
  /FILE_ERROR_NO_SPACE|full disk|Failed to write blobs|ENOSPC|no space left on device/i;

/** The error of work that cannot go on because the disk was full. */
export function diskFullError(): DOMException {
  return new DOMException(currentTranslation().t('mediaFailure.diskFull'), 'QuotaExceededError');
}

/** Whether something failed for lack of room. */
export function isDiskFull(cause: unknown): boolean {
  if (!(cause instanceof Error)) return false;
  const isFull = cause.name === 'QuotaExceededError' || messages.test(cause.message);
  return isFull || isDiskFull(cause.cause);
}
