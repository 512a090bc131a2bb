import createPurifier from 'dompurify';

declare const safe: unique symbol;

/** HTML that cannot run anything nor cover the program. `sanitizeHtml` alone makes it. */
export type SafeHtml = string & { readonly [safe]: true };

/** What an inline style may set. Positions, for one, would let a text lie over the buttons of the program. */
const styles =
  /^(color|background-color|font|text|white-space|line-height|letter-spacing|vertical-align|list-style|width|height|max-width|max-height|aspect-ratio|float|margin|padding|border)(-|$)/;
const addresses = /^(https?:|mailto:|ftp:|tel:|#)/i;

const purifier = createPurifier(window);

purifier.addHook('afterSanitizeAttributes', (element) => {
  if (element instanceof HTMLElement) cleanStyle(element.style);
  const address = element.getAttribute('href');
  // A relative one would lead to another page of the program, and away from unsaved work.
  if (address !== null && !addresses.test(address.trim())) element.removeAttribute('href');
});

function cleanStyle(style: CSSStyleDeclaration): void {
  const unwanted = Array.from(style).filter(
    (name) => !styles.test(name) || /url\(/i.test(style.getPropertyValue(name)),
  );
  for (const name of unwanted) style.removeProperty(name);
}

/**
 * Cleans HTML of a guide, of the AI, of the clipboard or of a web page: formatting, tables, links and images stay.
 * Call it before such HTML is shown or put into a guide.
 */
export function sanitizeHtml(html: string): SafeHtml {
  return purifier.sanitize(html, {
    USE_PROFILES: { html: true },
    FORBID_TAGS: ['style', 'form', 'input', 'button', 'select', 'textarea', 'dialog', 'marquee'],
    FORBID_ATTR: ['class'],
  }) as SafeHtml;
}
