/** Guides that would stall the page for most of a minute. */
import type { Guide } from '#model/guide/guide';
import { currentTranslation } from '#page/ui/text/translation';

const MAX_STEPS = 10_000;
const MAX_TAG_DEPTH = 500;
const MAX_UNCLOSED = 50;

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

/** If their parent is closed before them, the parser opens them again in each paragraph that follows. */
const formattingTags = new Set('b big code em font i s small strike strong tt u'.split(' '));

/** Reads the text, since parsing it is part of what takes so long. */
function isNestedTooDeep(html: string | undefined): boolean {
  const open: string[] = [];
  const unclosed: string[] = [];
  for (const [, slash, name = ''] of (html ?? '').matchAll(tag)) {
    const lowerCase = name.toLowerCase();
    if (tagsWithoutContent.has(lowerCase)) continue;
    if (slash) {
      const start = open.lastIndexOf(lowerCase);
      if (start >= 0) {
        const [, ...inner] = open.splice(start);
        unclosed.push(...inner.filter((inside) => formattingTags.has(inside)));
        if (unclosed.length > MAX_UNCLOSED) return true;
      } else if (unclosed.includes(lowerCase)) {
        unclosed.splice(unclosed.lastIndexOf(lowerCase), 1);
      }
      continue;
    }
    while (impliedEnds[lowerCase]?.includes(open.at(-1) ?? '')) open.pop();
    if (open.push(lowerCase) > MAX_TAG_DEPTH) return true;
  }
  return false;
}
