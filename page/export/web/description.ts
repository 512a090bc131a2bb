import { type SafeHtml, sanitizeHtml } from '#page/ui/text/sanitize';
import { sanitizeDescription } from '../rich-text/sanitize-description';

/** Sanitized markup has its attributes in double quotes. */
const LINKED_MEDIA = /\s(?:srcset=|(?:src|poster|background)="(?!data:))/i;

/**
 * A description whose pictures are all in it. One that it only links to would tell its host who reads the page, and
 * "//host/share/x.png" would make Windows sign in to that host.
 */
export function webDescription(html: string): SafeHtml {
  const safe = sanitizeDescription(html);
  if (!LINKED_MEDIA.test(safe)) return safe;
  const { body } = new DOMParser().parseFromString(safe, 'text/html');
  for (const element of body.querySelectorAll('[src], [srcset], [poster], [background]')) {
    element.removeAttribute('srcset');
    for (const name of ['src', 'poster', 'background']) {
      if (!element.getAttribute(name)?.startsWith('data:')) element.removeAttribute(name);
    }
    if (element.localName === 'img' && !element.hasAttribute('src')) element.remove();
  }
  return sanitizeHtml(body.innerHTML);
}
