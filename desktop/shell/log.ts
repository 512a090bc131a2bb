/** Writes one line to standard output. Never give it a token, a password or a client secret. */
export function log(message: string): void {
  console.log(`[main ${new Date().toISOString()}] ${message}`);
}

/**
 * Drops what is logged after the terminal was closed. Otherwise each line is an uncaught error, for which
 * Electron shows a dialog.
 */
export function ignoreClosedOutput(): void {
  for (const stream of [process.stdout, process.stderr]) stream.on('error', () => {});
}
