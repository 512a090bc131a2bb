import { sanitizeHtml, type SafeHtml } from '#page/ui/sanitize';

/** Sanitizes the body of a pasted document and clears its backgrounds, which suit only its source. */
export function cleanPastedHtml(html: string): SafeHtml {
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  for (const element of body.querySelectorAll<HTMLElement>('[style], [bgcolor]')) {
    element.removeAttribute('bgcolor');
    element.style.removeProperty('background');
    if (element.style.length === 0) element.removeAttribute('style');
  }
  return sanitizeHtml(body.innerHTML.replace(/^[\r\n]+|[\r\n]+$/g, ''));
}
