/** A guide in Confluence's storage format. That is XML: a single unclosed tag makes the server refuse the page. */
import type { Guide, GuideStep } from '#model/guide/guide';
import { embeddedIn } from '#model/guide/steps/embedded';
import { isOn, isStepOn } from '#model/guide/switches';
import { withoutInvalidXml } from '#model/markup';
import { type Markup, markup, trusted } from '#page/export/web/markup';
import { visibleSteps } from '../frames';
import type { PublishSource } from '../publication';
import { type AttachedPicture, attachment, blockPicture } from './pictures';
import { htmlToConfluenceStorageFormat, type PictureOptions } from './rich-text';

/**
 * For an index entry whose embedded guide is not found or has an empty title.
 */
const MISSING_GUIDE_TITLE = 'Guía no encontrada';
const BULLET = '•';

interface Entry {
  readonly step: GuideStep;
  /**
   * "2" for a main step, "2.1" for a step of the guide embedded there, or the bullet.
   */
  readonly number: string;
}

interface PageOptions extends PictureOptions {
  /** By the index of a step's frame, or by the data URL of a picture inside a description. */
  readonly attachments: ReadonlyMap<number | string, AttachedPicture>;
}

export function pageBody(source: PublishSource, options: PageOptions): string {
  const { guide } = source;
  const description = (step: GuideStep) => htmlToConfluenceStorageFormat(step.description, options);
  // Numbers are given before steps with a missing guide are dropped. If the guide of step 2 is
  // missing, the headings go from 1 to 3, in line with the index.
  const steps = numberSteps(guide, '').map((entry) => {
    const { step, number } = entry;
    if (!embeddedIn(step)) {
      // A step without a frame looks for -1, which is no frame's index.
      const picture = options.attachments.get(step.frameIndex ?? -1);
      return markup`${heading(entry, step.title)}${description(step)}${picture && stepPicture(step, picture, options)}`;
    }
    const embedded = embeddedGuide(step, source);
    if (!embedded) return undefined;
    // Goes one level deep: an inner step that embeds a guide itself shows just its own title and
    // description. So a guide that embeds itself cannot recurse without end.
    const innerSteps = numberSteps(embedded, `${number}.`).map(
      (inner) => markup`<h3>${inner.number}. ${inner.step.title}</h3>${description(inner.step)}`,
    );
    return markup`${heading(entry, embedded.title)}${innerSteps}`;
  });
  return markup`${isOn(guide, 'includeIndex') && index(source)}${steps}`.pieces.join('');
}

/** The descriptions in the page's body. */
export function publishedDescriptions(source: PublishSource): string[] {
  // Has to choose the same steps as pageBody. Only pictures in these descriptions are uploaded,
  // and a data URL without an attachment is left out of the page.
  return visibleSteps(source.guide).flatMap((step) => {
    if (!embeddedIn(step)) return step.description;
    const embedded = embeddedGuide(step, source);
    return embedded ? visibleSteps(embedded).map((inner) => inner.description) : [];
  });
}

function stepPicture(
  { title }: GuideStep,
  { fileName, size }: AttachedPicture,
  { isCloud }: PictureOptions,
): Markup {
  return blockPicture({ resource: attachment(fileName), alt: title, size }, isCloud);
}

/** Sub-steps count like main steps. */
function numberSteps(guide: Guide, prefix: string): Entry[] {
  // Only numbered steps advance the count: numbered, not numbered, numbered gives "1", the bullet,
  // "2".
  let count = 0;
  return visibleSteps(guide).map((step) => ({
    step,
    number: isStepOn(step, 'isNumbered') ? `${prefix}${++count}` : BULLET,
  }));
}

function embeddedGuide(step: GuideStep, { guide, allGuides }: PublishSource): Guide | undefined {
  // The published guide comes first, so it wins over an entry with the same id in allGuides.
  return [guide, ...allGuides].find(({ id }) => id === embeddedIn(step));
}

function index(source: PublishSource): Markup {
  const items = visibleSteps(source.guide)
    .filter((step) => isStepOn(step, 'isNumbered'))
    .map((step) => {
      const title = embeddedIn(step)
        ? embeddedGuide(step, source)?.title || MISSING_GUIDE_TITLE
        : step.title;
      // The anchor must equal the one that heading writes, or the link leads nowhere.
      return markup`<li><ac:link ac:anchor="step-${step.id}"><ac:plain-text-link-body>${characterData(title)}</ac:plain-text-link-body></ac:link></li>`;
    });
  return markup`<h2>Índice</h2><ul>${items}</ul><hr />`;
}

function characterData(text: string): Markup {
  // Nothing can be escaped inside a CDATA section. A text containing its end mark is therefore
  // split over two sections, with the two brackets in the first and the angle bracket in the
  // second.
  return trusted(`<![CDATA[${withoutInvalidXml(text).replaceAll(']]>', ']]]]><![CDATA[>')}]]>`);
}

function heading({ step, number }: Entry, title: string): Markup {
  // Built from the step's id rather than its number, since steps with a bullet share the same one.
  const anchor = markup`<ac:structured-macro ac:name="anchor"><ac:parameter ac:name="">step-${step.id}</ac:parameter></ac:structured-macro>`;
  return markup`<h2>${anchor}${number}. ${title}</h2>`;
}
