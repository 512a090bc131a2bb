/** Writes one line to standard output. Never give it a token, a password or a client secret. */
export function log(message: string): void {
  console.log(`[main ${new Date().toISOString()}] ${message}`);
}
