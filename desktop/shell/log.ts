/** Writes one line to standard output. Never give it a token, a password or a client secret. */
export function log(message: string): void {
  console.log(`[main ${new Date().toISOString()}] ${message}`);
}

/** The words of a failure, for a log line or a page. */
export function messageOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}
