/** A guide in Confluence's storage format. That is XML: a single unclosed tag makes the server refuse the page. */
import type { Guide, GuideStep } from '#model/guide/guide';
import { embeddedIn } from '#model/guide/steps/embedded';
import { isOn, isStepOn } from '#model/guide/switches';
import { withoutInvalidXml } from '#model/markup';
import { sanitizeDescription } from '#page/export/rich-text/sanitize-description';
import { type Markup, markup, trusted } from '#page/export/web/markup';
import { visibleSteps } from '../frames';
import type { PublishSource } from '../publication';

const MISSING_GUIDE_TITLE = 'Guía no encontrada';
const BULLET = '•';
const RENAMED_TAGS = new Map([
  ['b', 'strong'],
  ['i', 'em'],
]);
const VOID_TAGS = new Set(['area', 'br', 'col', 'hr', 'img', 'source', 'track', 'wbr']);
/** HTML allows attribute names that XML does not. */
const XML_NAME = /^(?!xml)[a-z][a-z\d-]*$/;

interface Entry {
  readonly step: GuideStep;
  readonly number: string;
}

/** @param imageFileNames the names of the page's attachments, by frame index */
export function pageBody(
  source: PublishSource,
  imageFileNames: ReadonlyMap<number, string>,
): string {
  const { guide } = source;
  const steps = numberSteps(guide, '').map((entry) => {
    const { step, number } = entry;
    if (!embeddedIn(step)) {
      const fileName = imageFileNames.get(step.frameIndex ?? -1);
      const image =
        fileName && markup`<p><ac:image><ri:attachment ri:filename="${fileName}" /></ac:image></p>`;
      return markup`${heading(entry, step.title)}${descriptionOf(step)}${image}`;
    }
    const embedded = embeddedGuide(step, source);
    if (!embedded) return undefined;
    const innerSteps = numberSteps(embedded, `${number}.`).map(
      (inner) => markup`<h3>${inner.number}. ${inner.step.title}</h3>${descriptionOf(inner.step)}`,
    );
    return markup`${heading(entry, embedded.title)}${innerSteps}`;
  });
  return markup`${isOn(guide, 'includeIndex') && index(source)}${steps}`.pieces.join('');
}

/** Sub-steps count like main steps. */
function numberSteps(guide: Guide, prefix: string): Entry[] {
  let count = 0;
  return visibleSteps(guide).map((step) => ({
    step,
    number: isStepOn(step, 'isNumbered') ? `${prefix}${++count}` : BULLET,
  }));
}

function embeddedGuide(step: GuideStep, { guide, allGuides }: PublishSource): Guide | undefined {
  return [guide, ...allGuides].find(({ id }) => id === embeddedIn(step));
}

function index(source: PublishSource): Markup {
  const items = visibleSteps(source.guide)
    .filter((step) => isStepOn(step, 'isNumbered'))
    .map((step) => {
      const title = embeddedIn(step)
        ? embeddedGuide(step, source)?.title || MISSING_GUIDE_TITLE
        : step.title;
      return markup`<li><ac:link ac:anchor="step-${step.id}"><ac:plain-text-link-body>${characterData(title)}</ac:plain-text-link-body></ac:link></li>`;
    });
  return markup`<h2>Índice</h2><ul>${items}</ul><hr />`;
}

function characterData(text: string): Markup {
  return trusted(`<![CDATA[${withoutInvalidXml(text).replaceAll(']]>', ']]]]><![CDATA[>')}]]>`);
}

function heading({ step, number }: Entry, title: string): Markup {
  const anchor = markup`<ac:structured-macro ac:name="anchor"><ac:parameter ac:name="">step-${step.id}</ac:parameter></ac:structured-macro>`;
  return markup`<h2>${anchor}${number}. ${title}</h2>`;
}

function descriptionOf(step: GuideStep): Markup {
  return trusted(htmlToConfluenceStorageFormat(step.description));
}

/** Sanitizes a description, and writes it as well-formed XHTML. */
export function htmlToConfluenceStorageFormat(html: string): string {
  const template = document.createElement('template');
  template.innerHTML = sanitizeDescription(html);
  return childrenOf(template.content).pieces.join('');
}

function childrenOf(parent: Node): Markup {
  return markup`${Array.from(parent.childNodes, xhtmlOf)}`;
}

function xhtmlOf(node: Node): Markup | string | undefined {
  if (node instanceof Text) return node.data;
  if (!(node instanceof Element)) return undefined;
  const tag = RENAMED_TAGS.get(node.localName) ?? node.localName;
  const attributes = Array.from(node.attributes)
    .filter(({ name }) => XML_NAME.test(name))
    .map(({ name, value }) => markup` ${name}="${value}"`);
  if (VOID_TAGS.has(tag)) return markup`<${tag}${attributes} />`;
  return markup`<${tag}${attributes}>${childrenOf(node)}</${tag}>`;
}
