/** Description, index and step cards. Hosts of a publication style them by their class names: do not rename any. */
import type { Guide, StepType } from '#model/guide/guide';
import { youtubePlayerUrl, youtubeWatchUrl } from '#model/guide/steps/youtube-link';
import { isOn, isStepOn } from '#model/guide/switches';
import { youtubeHosts } from '#page/outside/configuration';
import { mapInTurns } from '../in-turns';
import {
  indexTitle,
  isIndexEntry,
  type OutlineStep,
  shownSteps,
  visibleDescription,
} from '../outline';
import { icon, type IconName } from '../web/icons';
import { type Markup, markup, richText, trusted } from '../web/markup';
import { markerPosition, prepareScreenshots } from '../web/screenshots';
import type { CardIds } from './card-ids';

const QUALITY = 0.9;
const PLAYER_FEATURES =
  'accelerometer; autoplay; clipboard-write; encrypted-media; gyroscope; picture-in-picture';
/** Sanitized markup has its attributes in double quotes. */
const FLOATING = /\sstyle="[^"]*float:(?!\s*none)|<(?:img|table)\s[^>]*align="(?:left|right)/i;
/**
 * A host lacks our styles, and the next step would begin beside columns from a web page. With `clear`, it would begin below
 * a sidebar that floats. The minimum keeps the text from being squeezed in beside an advertisement.
 */
const AROUND_FLOATS = ' style="display: flow-root; min-width: min(100%, 20em)"';
/**
 * A type without an entry, such as the fallback 'normal', yields undefined, and its heading then
 * has no icon.
 */
const TYPE_ICONS: Partial<Record<StepType, IconName>> = {
  warning: 'warning',
  info: 'info',
  success: 'success',
  danger: 'warning',
  question: 'question',
};

/** What a publication's host lacks. */
export interface HostOptions {
  /** For a host without the icon font, which would show the word "link" before each step. */
  readonly withoutCopyLinks?: boolean;
  /** Draws click markers into the pictures, for a host without the styles that place them there. */
  readonly withDrawnMarkers?: boolean;
  /** Gives the address of a video, for a host that removes players and makes its own from such a paragraph. */
  readonly withVideoAddresses?: boolean;
}

interface BodyOptions extends HostOptions {
  readonly cardIds: CardIds;
  readonly forPublication: boolean;
}

/**
 * What the card builders pass along. `screenshotOf` answers from pictures prepared beforehand and
 * gives undefined for an entry without one.
 */
interface Context extends BodyOptions {
  screenshotOf(entry: OutlineStep): string | undefined;
}

/**
 * Pictures are prepared for the whole outline first, so that the card builders can look them up
 * without waiting. The cards are then built in turns and keep the order of the outline.
 */
export async function guideBody(
  guide: Guide,
  outline: readonly OutlineStep[],
  options: BodyOptions,
): Promise<Markup> {
  // Only a top-level card shows its video in place of a picture. `embeddedCards` draws the picture
  // even of a step with a video, so an inner entry must stay in the list to prepare.
  const showsPlayer = (entry: OutlineStep) => entry.step.youtubeVideoId && outline.includes(entry);
  const pictured = shownSteps(outline).filter((entry) => !showsPlayer(entry));
  const screenshotOf = await prepareScreenshots(pictured, {
    quality: QUALITY,
    withMarkers: options.withDrawnMarkers,
  });
  const context = { ...options, screenshotOf };
  const description = visibleDescription(guide);
  // A missing entry gets no card, but `index` still receives the full outline and leaves the
  // choice to `isIndexEntry`.
  const cards = await mapInTurns(
    outline.filter((entry) => !entry.isMissing),
    (entry) => topLevelCard(entry, context),
  );
  // The order here is the order on the page. Parts that do not apply arrive as false or as an
  // empty string, and `markup` is relied on to write nothing for them.
  return markup`${[
    description && markup`${descriptionBlock(description, context, 'description rte-content')}\n`,
    isOn(guide, 'includeIndex') && index(outline),
    cards,
  ]}`;
}

/**
 * The links use the plain step id. That matches the cards because `cardIdsOf` adds suffixes to
 * inner cards only, and the index lists top-level entries only.
 */
function index(outline: readonly OutlineStep[]): Markup {
  const link = (entry: OutlineStep) =>
    markup`<a href="#step-${entry.step.id}">${entry.numbering}. <span dir="auto">${indexTitle(entry)}</span></a>`;
  // Skipped entries return undefined instead of being filtered out beforehand: `position` must
  // remain an index into the full outline, which `subStepsAfter` slices.
  const items = outline.map((entry, position) => {
    if (!isIndexEntry(entry)) return undefined;
    const subItems = subStepsAfter(outline, position)
      .filter((subStep) => subStep.numbering)
      .map((subStep) => markup`<li>${link(subStep)}</li>`);
    return markup`<li>${link(entry)}${subItems.length > 0 && markup`<ul>${subItems}</ul>`}</li>`;
  });
  return markup`<div class="index-container"><h2>Índice</h2><ul>${items}</ul></div>\n`;
}

/**
 * The unbroken run of sub-steps that follows a position. With A, a1, a2, B and position 0, the
 * rest is a1, a2, B; the first entry that is no sub-step is at 2, so a1 and a2 are returned. For
 * a2 itself the end is 0 and the result is empty.
 */
function subStepsAfter(outline: readonly OutlineStep[], position: number): OutlineStep[] {
  const rest = outline.slice(position + 1);
  const end = rest.findIndex(({ step }) => !isStepOn(step, 'isSubStep'));
  // If sub-steps run to the end of the outline, `findIndex` gives -1, and slicing to -1 would lose
  // the last of them.
  return end < 0 ? rest : rest.slice(0, end);
}

/**
 * An entry that embeds a guide shows that guide's title and cards in place of its own title,
 * description, video and picture. Other entries show their description, followed by either the
 * video or the picture.
 */
async function topLevelCard(entry: OutlineStep, context: Context): Promise<Markup> {
  const { step, embedded } = entry;
  const type = step.stepType ?? 'normal';
  const isSubStep = isStepOn(step, 'isSubStep');
  const iconName = TYPE_ICONS[type];
  const title = embedded ? embedded.guide.title : step.title;
  const heading = markup`<h2 dir="auto" style="font-size: ${isSubStep ? 1.3 : 1.5}em">${iconName && icon(iconName)}${title}</h2>`;
  const content = embedded
    ? await embeddedCards(embedded.steps, context)
    : markup`${descriptionBlock(step.description, context)}${step.youtubeVideoId ? player(step.youtubeVideoId, context) : screenshot(entry, context)}`;
  return card(entry, markup`${heading}${content}`, context, { type, isIndented: isSubStep });
}

/**
 * Goes one level deep: an inner entry that itself embeds a guide is drawn from its own title,
 * description and picture. Inner cards pass no type, so they get neither a type class nor an
 * indent.
 */
async function embeddedCards(steps: readonly OutlineStep[], context: Context): Promise<Markup> {
  const cards = await mapInTurns(steps, (entry) => {
    const content = markup`<h2 dir="auto">${entry.step.title}</h2>${descriptionBlock(entry.step.description, context)}${screenshot(entry, context)}`;
    return card(entry, content, context);
  });
  return markup`<div class="embedded-content">\n${cards}</div>`;
}

/**
 * The frame shared by top-level and inner cards. Ids are looked up by object identity, so `entry`
 * must be the very object that `cardIdsOf` was given; a copy would find no id.
 */
function card(
  entry: OutlineStep,
  content: Markup,
  context: Context,
  { type, isIndented = false }: { readonly type?: StepType; readonly isIndented?: boolean } = {},
): Markup {
  const id = context.cardIds.get(entry);
  const classes = type ? `step-container ${type}` : 'step-container';
  const indent = isIndented && markup` style="margin-left: 40px"`;
  // The link carries the card's id with any suffix, so that a copied link leads to this card and
  // not to another with the same step id.
  const copyLink =
    context.forPublication &&
    !context.withoutCopyLinks &&
    markup`<span class="copy-step-link material-icons-outlined" data-step-id="${id}" title="Copiar enlace al paso">link</span>`;
  const badge =
    entry.numbering &&
    markup`<div class="step-number-wrapper"><div class="step-number-circle">${entry.numbering}</div></div>`;
  return markup`<div class="${classes}" id="step-${id}"${indent}>${copyLink}${badge}<div class="step-content">${content}</div></div>\n`;
}

function descriptionBlock(
  html: string,
  { forPublication }: Context,
  classes = 'rte-content',
): Markup {
  const text = richText(html);
  // Tested only for publications. A description with `style="float: left"` gets the extra style,
  // while `float: none` is turned down by the lookahead and leaves the block as it is.
  const floats = forPublication && text.pieces.some((piece) => FLOATING.test(piece));
  return markup`<div class="${classes}" dir="auto"${floats && trusted(AROUND_FLOATS)}>${text}</div>`;
}

/**
 * Takes the place of the picture in a top-level card, which is why `guideBody` prepares none for
 * such an entry.
 */
function player(videoId: string, { withVideoAddresses }: Context): Markup {
  if (withVideoAddresses) return markup`<p>${youtubeWatchUrl(videoId, youtubeHosts())}</p>`;
  const address = youtubePlayerUrl(videoId, youtubeHosts());
  return markup`<div class="youtube-video-container"><iframe width="560" height="315" src="${address}" title="YouTube video player" frameborder="0" allow="${PLAYER_FEATURES}" allowfullscreen></iframe></div>`;
}

/**
 * Undefined if no picture was prepared, in which case the card ends with its description.
 */
function screenshot(entry: OutlineStep, context: Context): Markup | undefined {
  const url = context.screenshotOf(entry);
  if (!url) return undefined;
  const { title, clickPoint } = entry.step;
  const image = markup`<img src="${trusted(url)}" alt="Captura para el paso: ${title}">`;
  // With drawn markers the picture already contains the click point, and an element on top would
  // show it twice.
  const marker =
    clickPoint &&
    !context.withDrawnMarkers &&
    markup`<div class="click-ripple" style="${markerPosition(clickPoint)}"></div>`;
  // The marker must directly follow the image: the zoom view of the exported page finds it as the
  // image's next sibling and copies its style attribute.
  const marked = marker ? markup`<div class="image-container">${image}${marker}</div>` : image;
  return markup`<div class="image-wrapper-for-centering">${marked}</div>`;
}
