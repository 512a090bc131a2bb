/** Guides that would stall the page for most of a minute. */
import type { Guide } from '#model/guide/guide';
import { currentTranslation } from '#page/ui/text/translation';

const MAX_STEPS = 10_000;
const MAX_TAG_DEPTH = 500;

export class GuideTooLargeError extends Error {
  constructor(readonly title: string) {
    super(currentTranslation().t('notifications.guideTooLarge'));
  }
}

/** Returns the guide, or throws a `GuideTooLargeError`. */
export function withinLimits(guide: Guide): Guide {
  const texts = [guide, ...guide.steps].flatMap(({ title, description }) => [title, description]);
  if (guide.steps.length > MAX_STEPS || texts.some(isNestedTooDeep))
    throw new GuideTooLargeError(guide.title);
  return guide;
}

const tag = /<(\/?)([a-z][^\s/>]*)/gi;
const tagsWithoutContent = new Set(
  'area base br col embed hr img input link meta source track wbr'.split(' '),
);
/** Tags that end an open one of these names. */
const impliedEnds: Readonly<Record<string, readonly string[]>> = {
  p: ['p'],
  li: ['li'],
  dt: ['dt', 'dd'],
  dd: ['dt', 'dd'],
  td: ['td', 'th'],
  th: ['td', 'th'],
  tr: ['td', 'th', 'tr'],
};

/** Reads the text, since parsing it is part of what takes so long. */
function isNestedTooDeep(html: string | undefined): boolean {
  const open: string[] = [];
  for (const [, slash, name = ''] of (html ?? '').matchAll(tag)) {
    const lowerCase = name.toLowerCase();
    if (tagsWithoutContent.has(lowerCase)) continue;
    if (slash) {
      const start = open.lastIndexOf(lowerCase);
      if (start >= 0) open.length = start;
      continue;
    }
    while (impliedEnds[lowerCase]?.includes(open.at(-1) ?? '')) open.pop();
    if (open.push(lowerCase) > MAX_TAG_DEPTH) return true;
  }
  return false;
}
