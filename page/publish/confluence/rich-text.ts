/** Descriptions in storage format: well-formed XHTML, with its pictures attached to the page. */
import { sanitizeDescription } from '#page/export/rich-text/sanitize-description';
import { type Markup, markup } from '#page/export/web/markup';
import {
  type AttachedPicture,
  attachment,
  blockPicture,
  type Picture,
  pictureInLine,
} from './pictures';

const MAX_HEIGHT_IN_LINE = 40;
const TEXT_BLOCKS = 'p, h1, h2, h3, h4, h5, h6, pre';
const BLOCKS = `${TEXT_BLOCKS}, ul, ol, li, dl, dt, dd, table, thead, tbody, tfoot, tr, th, td, caption, blockquote, div, section, article, figure, hr`;
const RENAMED_TAGS = new Map([
  ['b', 'strong'],
  ['i', 'em'],
]);
const VOID_TAGS = new Set(['area', 'br', 'col', 'hr', 'source', 'track', 'wbr']);
/** HTML allows attribute names that XML does not. */
const XML_NAME = /^(?!xml)[a-z][a-z\d-]*$/;

export interface PictureOptions {
  readonly isCloud: boolean;
  /** By the `src` of each picture. */
  readonly attachments: ReadonlyMap<unknown, AttachedPicture>;
}

/** What a description contains once it is safe. Nothing in it loads. */
export function parseDescription(html: string): DocumentFragment {
  const template = document.createElement('template');
  template.innerHTML = sanitizeDescription(html);
  return template.content;
}

export function htmlToConfluenceStorageFormat(html: string, options: PictureOptions): Markup {
  const content = parseDescription(html);
  const pictures = placePictures(content, options);

  function childrenOf(parent: Node): Markup {
    return markup`${Array.from(parent.childNodes, xhtmlOf)}`;
  }
  function xhtmlOf(node: Node): Markup | string | undefined {
    if (node instanceof Text) return node.data;
    if (!(node instanceof Element)) return undefined;
    if (node instanceof HTMLImageElement) return pictures.get(node);
    const tag = RENAMED_TAGS.get(node.localName) ?? node.localName;
    const attributes = Array.from(node.attributes)
      .filter(({ name }) => XML_NAME.test(name))
      .map(({ name, value }) => markup` ${name}="${value}"`);
    if (VOID_TAGS.has(tag)) return markup`<${tag}${attributes} />`;
    return markup`<${tag}${attributes}>${childrenOf(node)}</${tag}>`;
  }
  return childrenOf(content);
}

/** Returns each picture's markup, after moving those that are higher than a line behind the text that holds them. */
function placePictures(
  content: DocumentFragment,
  options: PictureOptions,
): Map<HTMLImageElement, Markup> {
  const placed = new Map<HTMLImageElement, Markup>();
  const blocks = new Set<Node>();
  // From the last to the first, since each is put right behind the text.
  for (const image of [...content.querySelectorAll('img')].toReversed()) {
    const picture = pictureOf(image, options.attachments);
    if (!picture) continue;
    if (heightOf(image, picture) <= MAX_HEIGHT_IN_LINE) {
      placed.set(image, pictureInLine(picture, options.isCloud));
    } else {
      moveBehindText(image, blocks);
      blocks.add(image);
      placed.set(image, blockPicture(picture, options.isCloud));
    }
  }
  return placed;
}

function pictureOf(
  image: HTMLImageElement,
  attachments: PictureOptions['attachments'],
): Picture | undefined {
  const source = image.getAttribute('src') ?? '';
  const attached = attachments.get(source);
  const resource = attached
    ? attachment(attached.fileName)
    : /^https?:/i.test(source) && markup`<ri:url ri:value="${source}" />`;
  if (!resource) return undefined;
  const width = pixels(image.style.width) ?? pixels(image.getAttribute('width'));
  return { resource, alt: image.alt, size: attached?.size, width };
}

/** As the guide shows it. */
function heightOf(image: HTMLImageElement, { size, width }: Picture): number {
  const height = pixels(image.style.height);
  if (height !== undefined) return height;
  if (size) return width ? (size.height * width) / size.width : size.height;
  // It is on another site, and has not been loaded.
  return pixels(image.getAttribute('height')) ?? width ?? Infinity;
}

function pixels(length: string | null): number | undefined {
  return length && /^[\d.]+(px)?$/.test(length) ? Number.parseFloat(length) : undefined;
}

/** @param moved the pictures that stand behind their text already */
function moveBehindText(image: Element, moved: ReadonlySet<Node>): void {
  let inline = image;
  while (inline.parentElement && !inline.parentElement.matches(BLOCKS))
    inline = inline.parentElement;
  const holder = inline.parentElement;
  if (holder?.matches(TEXT_BLOCKS)) {
    holder.after(image);
    if (!holder.textContent.trim() && !holder.querySelector('img')) holder.remove();
    return;
  }
  // The text of a cell or a list item may stand in it without a paragraph, before a nested list.
  let next = inline.nextSibling;
  while (next && !moved.has(next) && !(next instanceof Element && next.matches(BLOCKS)))
    next = next.nextSibling;
  inline.parentNode?.insertBefore(image, next);
}
