/*
 * Renders a guide as one HTML string: its title and description, then a heading, a text and a
 * picture for each visible step. The helpers return markup fragments, which pageHtml nests and
 * joins. Picture addresses come from the caller, keyed by frame index.
 */
import type { Guide } from '#model/guide/guide';
import { isStepOn } from '#model/guide/switches';
import { visibleDescription } from '#page/export/outline';
import { type Markup, markup, richText } from '#page/export/web/markup';
import { visibleSteps } from '../frames';

const IMAGE_STYLE = 'max-width:100%; border:1px solid #ccc; border-radius: 4px;';

/** The content of the page's one Text web part. Sub-steps are numbered like main steps. */
export function pageHtml(guide: Guide, imageUrlsByFrame: ReadonlyMap<number, string>): string {
  return markup`${guideIntroHtml(guide)}${stepsAsHtml(guide, imageUrlsByFrame)}`.pieces.join('');
}

function guideIntroHtml(guide: Guide): Markup {
  const description = visibleDescription(guide);
  return markup`<h1>${guide.title}</h1>${description && markup`<div>${richText(description)}</div><hr>`}`;
}

function stepsAsHtml(guide: Guide, imageUrlsByFrame: ReadonlyMap<number, string>): Markup[] {
  let count = 0;
  return visibleSteps(guide).map((step) => {
    // Only steps with the switch on advance the count: on, off, on gives "1. ", nothing, "2. ".
    const number = isStepOn(step, 'isNumbered') && `${++count}. `;
    const url = imageUrlsByFrame.get(step.frameIndex ?? -1);
    const image =
      url && markup`<p><img src="${url}" alt="${step.title}" style="${IMAGE_STYLE}"></p>`;
    return markup`<h2>${number}${step.title}</h2><div>${richText(step.description)}</div>${image}`;
  });
}
