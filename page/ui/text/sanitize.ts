import createPurifier from 'dompurify';

declare const safe: unique symbol;

/** HTML that cannot run scripts or overlay the UI. Only `sanitizeHtml` produces it. */
export type SafeHtml = string & { readonly [safe]: true };

/** Allowed inline styles. `position`, for example, would let content cover the app's buttons. */
const allowedStyles =
  /^(color|background-color|font|text|white-space|line-height|letter-spacing|vertical-align|list-style|width|height|max-width|max-height|aspect-ratio|float|margin|padding|border)(-|$)/;
const allowedUrls = /^(https?:|mailto:|ftp:|tel:|#)/i;

const purifier = createPurifier(window);

purifier.addHook('afterSanitizeAttributes', (element) => {
  if (element instanceof HTMLElement) cleanStyle(element.style);
  const href = element.getAttribute('href');
  // A relative URL would navigate the app away from unsaved work.
  if (href !== null && !allowedUrls.test(href.trim())) element.removeAttribute('href');
});

function cleanStyle(style: CSSStyleDeclaration): void {
  const unwanted = Array.from(style).filter(
    (name) => !allowedStyles.test(name) || /url\(/i.test(style.getPropertyValue(name)),
  );
  for (const name of unwanted) style.removeProperty(name);
}

/**
 * Sanitizes HTML from a guide, the AI, the clipboard or a web page, keeping formatting, tables,
 * links and images. Call it before rendering such HTML or storing it in a guide.
 */
export function sanitizeHtml(html: string): SafeHtml {
  return purifier.sanitize(html, {
    USE_PROFILES: { html: true },
    FORBID_TAGS: ['style', 'form', 'input', 'button', 'select', 'textarea', 'dialog', 'marquee'],
    // With a class or an id, content could pass for a part of the app, such as a step's card.
    FORBID_ATTR: ['autoplay', 'class', 'id'],
  }) as SafeHtml;
}
