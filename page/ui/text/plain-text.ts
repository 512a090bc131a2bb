/** Elements that a reader sees apart from their neighbours. */
const SEPARATED = [
  'address, article, aside, blockquote, br, caption, dd, details, div, dl, dt, figcaption, figure, footer',
  'h1, h2, h3, h4, h5, h6, header, hr, li, main, nav, ol, p, pre, section, summary, table, td, th, tr, ul',
].join(', ');
const INVISIBLE = 'script, style, template, noscript, title';
/** Common tags without attributes; the group holds the inline ones. */
const SIMPLE_TAG = /<\/?(?:(b|strong|i|em|u)|p|br|ul|ol|li)>/g;
/** The names that a parser opens anew in every paragraph until they are closed. */
const FORMATTING_NAME =
  /(?<=<\/?)(?:a|b|big|code|em|font|i|nobr|s|small|strike|strong|tt|u)(?=[\s/>])/gi;

/**
 * The text of HTML on one line, for print, speech, previews and search: a blank stands between blocks and at
 * line breaks. The document is inert, so nothing in it runs or loads. Workers have no parser: call it on the page.
 */
export function plainText(html: string): string {
  // Most descriptions have only such tags. Parsing all those of a large library would take seconds.
  const stripped = html.replace(SIMPLE_TAG, (_tag, inline?: string) => (inline ? '' : ' '));
  if (!/[<&]/.test(stripped)) return collapseWhitespace(stripped);
  // A few kilobytes of formatting that is never closed would take minutes. A span is opened once, with the same text.
  const unformatted = html.replace(FORMATTING_NAME, 'span');
  const { body } = new DOMParser().parseFromString(unformatted, 'text/html');
  for (const element of body.querySelectorAll(INVISIBLE)) element.remove();
  for (const element of body.querySelectorAll(SEPARATED)) {
    element.before(' ');
    element.after(' ');
  }
  return collapseWhitespace(body.textContent);
}

function collapseWhitespace(text: string): string {
  return text.replace(/\s+/g, ' ').trim();
}
