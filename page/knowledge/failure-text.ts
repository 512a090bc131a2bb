/** The message of a failure, or the fallback if it has none. */
export function failureText(cause: unknown, fallback = 'Unknown error'): string {
  return (cause instanceof Error && cause.message) || fallback;
}
