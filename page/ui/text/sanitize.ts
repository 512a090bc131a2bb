import createPurifier from 'dompurify';

declare const safe: unique symbol;

/** HTML that cannot run scripts or overlay the UI. Only `sanitizeHtml` produces it. */
export type SafeHtml = string & { readonly [safe]: true };

/** Allowed inline styles. `position`, for example, would let content cover the app's buttons. */
const allowedStyles =
  /^(color|background-color|font|text|white-space|line-height|letter-spacing|vertical-align|list-style|width|height|min-width|max-width|max-height|aspect-ratio|float|margin|padding|border)(-|$)/;
/** Elements that scale with their size, or grow with their text. */
const SIZED = 'img, video, canvas, table, tr, td, th';
const HIGHEST_GAP = 200;
const allowedUrls = /^(https?:|mailto:|ftp:|tel:|#)/i;

const purifier = createPurifier(window);

purifier.addHook('afterSanitizeAttributes', (element) => {
  if (element instanceof HTMLElement && element.hasAttribute('style')) {
    cleanStyle(element.style);
    makeRoomForText(element);
  }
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
 * Copies from web pages bring fixed sizes, which would cut off text on a narrower screen, or lay it on the lines below.
 * They become limits, except in what scrolls: a table keeps the widths in it, and code its long lines.
 */
function makeRoomForText(element: HTMLElement): void {
  const { style } = element;
  // It would widen a narrow page, except where `keepColumnApart` has set it before.
  if (!/^min\(.*%/.test(style.minWidth)) style.removeProperty('min-width');
  // Its own maximum would keep it from scrolling.
  if (element.matches('table')) style.removeProperty('max-width');
  if (element.matches(SIZED)) return;
  if (isFixed(style.width) && !element.closest('table')) {
    if (/left|inline-start/.test(style.cssFloat)) keepColumnApart(style);
    // Text for screen readers is hidden in a single pixel, which would set its letters one below the other.
    if (parseFloat(style.width) > 1) style.maxWidth ||= style.width;
    style.removeProperty('width');
  }
  // An empty element can be a line or a gap. Charts have some that are a million pixels high.
  if (!element.matches(':empty') || parseFloat(style.height) > HIGHEST_GAP) {
    if (isFixed(style.height)) style.removeProperty('height');
    if (isFixed(style.maxHeight)) style.removeProperty('max-height');
  }
  if (style.textWrapMode === 'nowrap' && !element.closest('table, pre')) {
    style.setProperty('text-wrap-mode', 'wrap', style.getPropertyPriority('text-wrap-mode'));
  }
}

/**
 * Without its width, a column that floats is as narrow as its text, and touches the next one. What floats on the right is
 * mostly a box with text beside it, which needs that room.
 */
function keepColumnApart(style: CSSStyleDeclaration): void {
  const { width, maxWidth, marginLeft, marginRight, marginInlineStart, marginInlineEnd } = style;
  const margins = [marginLeft, marginRight, marginInlineStart, marginInlineEnd].filter(isLength);
  const room = ['100%', ...margins].join(' - ');
  // A width such as "fit-content" makes this invalid, so it is ignored.
  style.minWidth = `min(${[width, ...[maxWidth, room].filter(isLength)].join(', ')})`;
}

/** Other values are "auto" and "none". */
function isLength(value: string): boolean {
  return /\d/.test(value);
}

function isFixed(size: string): boolean {
  return size !== '' && !size.endsWith('%');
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
