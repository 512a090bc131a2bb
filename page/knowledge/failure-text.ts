import { reasonOf } from '#page/ui/text/network-failure';

/** The message of a failure, or the fallback if it has none. */
export function failureText(cause: unknown, fallback = 'Unknown error'): string {
  return (cause instanceof Error && reasonOf(cause)) || fallback;
}
