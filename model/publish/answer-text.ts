const MAX_LENGTH = 500;

/** What to show of an error answer that is not in a service's own format. It may be a whole web page. */
export function answerText(body: string): string {
  const title = /<title[^>]*>([^<]+)/i.exec(body)?.[1];
  return (title ?? body).trim().slice(0, MAX_LENGTH);
}
