const ESCAPED_IN_ATTRIBUTES = ['&', '"', '<', '>', '\u00a0'];
const PLACEHOLDER = crypto.randomUUID();

/** Images that are copied here do not load. */
const inertDocument = document.implementation.createHTMLDocument();

/**
 * Returns `element.innerHTML`, fast enough for every key press. The browser takes 10 ms for each
 * megabyte of an embedded image, so these are left out and spliced in afterwards.
 */
export function serializeContent(element: Element): string {
  const copy = inertDocument.importNode(element, true);
  const sources: string[] = [];
  for (const image of copy.querySelectorAll('img')) {
    const source = image.getAttribute('src');
    if (!source || ESCAPED_IN_ATTRIBUTES.some((character) => source.includes(character))) continue;
    sources.push(source);
    image.setAttribute('src', PLACEHOLDER);
  }
  // Concatenation, unlike `join`, does not copy the strings.
  return copy.innerHTML
    .split(PLACEHOLDER)
    .reduce((html, part, index) => html + part + (sources[index] ?? ''), '');
}
