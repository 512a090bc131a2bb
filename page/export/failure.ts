/** A failed export shows at the top of the window too: the bell may have been scrolled out of sight. */
import type { ExportCardFormat } from '#page/hub/jobs/state';
import type { Outcome } from '#page/hub/jobs/run-job';
import { dismissError, setError } from '#page/hub/messages';

const keyOf = (format: string) => `export ${format}`;

export function showExportFailure(
  format: ExportCardFormat,
  title: string,
  outcome: Outcome<unknown>,
): void {
  if (outcome.status !== 'failed' || !outcome.isOwnerPresent) return;
  setError(title, outcome.cause, { key: keyOf(format) });
}

/** Call it when the user tries the export again. */
export function dismissExportFailure(format: string): void {
  dismissError(keyOf(format));
}
