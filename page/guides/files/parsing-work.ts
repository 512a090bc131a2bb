/** Foresees how long the browser would parse a text, with a parser that can be stopped. */
import { defaultTreeAdapter, parse } from 'parse5';

const MAX_DEPTH = 500;
/** About two seconds. The most tangled of thousands of real pages come to a few hundred. */
const MAX_REPEATED_WORK = 5_000_000;

class TooMuchWork extends Error {}

/**
 * Whether the tags of these texts would stall the page. A formatting tag that is still open when its paragraph ends is
 * opened anew in each of those that follow, so that a few kilobytes can become millions of elements.
 */
export function isTooMuchToParse(texts: readonly string[]): boolean {
  let depth = 0;
  let repeatedWork = 0;
  const knownTags = new Set<unknown>();
  const treeAdapter: typeof defaultTreeAdapter = {
    ...defaultTreeAdapter,
    createElement(name, namespace, attributes) {
      // Every element that stems from the same tag is made with the same list.
      if (knownTags.has(attributes)) repeatedWork += depth + attributes.length;
      else knownTags.add(attributes);
      if (repeatedWork > MAX_REPEATED_WORK) throw new TooMuchWork();
      return defaultTreeAdapter.createElement(name, namespace, attributes);
    },
    onItemPush() {
      if (++depth > MAX_DEPTH) throw new TooMuchWork();
    },
    onItemPop() {
      depth--;
    },
  };
  try {
    for (const text of texts) {
      if (!text.includes('<')) continue;
      depth = 0;
      // Current browsers format the text of a select, too, which this parser skips.
      const html = text.replace(/<(\/?)select/gi, '<$1x-select');
      // After some text no tag can replace the body, as a frameset could.
      parse(`x${html}`, { treeAdapter, scriptingEnabled: false });
    }
    return false;
  } catch (error) {
    if (error instanceof TooMuchWork) return true;
    throw error;
  }
}
