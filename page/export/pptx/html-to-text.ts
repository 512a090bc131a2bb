/*
 * Turns the HTML of a description into the plain text shown on slides. `readBlocks` parses it into
 * blocks, each block becomes one or more lines, and a loop joins them. The list item of the last
 * block that had text decides between a line break and a blank line.
 */
import type { ListItem, TextBlock } from '../rich-text/blocks';
import { readBlocks } from '../rich-text/read-blocks';
import { textOfRuns, visibleRuns } from '../rich-text/runs';
import { withoutTables } from '../rich-text/tables';

const LEVEL_INDENT = '    ';

/** A description as plain text. A blank line parts its paragraphs, lists and tables. */
export function htmlToText(html: string): string {
  let text = '';
  let previous: ListItem | undefined;
  for (const block of readBlocks(html)) {
    const lines = withoutTables([block]).map(lineOf).join('\n');
    // Skipping comes before `previous` is set, so an empty block between two items does not part
    // their list.
    if (!lines.trim()) continue;
    const item = block.kind === 'paragraph' ? block.listItem : undefined;
    if (text) text += continuesList(previous, item) ? '\n' : '\n\n';
    text += lines;
    previous = item;
  }
  return text;
}

/**
 * A list follows a paragraph without a blank line, but a paragraph after a list gets one. Between
 * two items, only a first item at level 0 begins a new list: "• a" and then "1. b" are parted, "1.
 * b" and "2. c" are not.
 */
function continuesList(before: ListItem | undefined, after: ListItem | undefined): boolean {
  if (!before || !after) return after !== undefined;
  return after.level > 0 || after.counter > 1 || after.isContinuation === true;
}

function lineOf(block: TextBlock): string {
  if (block.kind === 'rule') return '';
  if (block.kind === 'preformatted') return block.text;
  const text = textOfRuns(visibleRuns(block.runs)).trim();
  return text && block.listItem ? markerOf(block.listItem) + text : text;
}

function markerOf({ type, level, counter, isContinuation }: ListItem): string {
  if (isContinuation) return LEVEL_INDENT.repeat(level + 1);
  return LEVEL_INDENT.repeat(level) + (type === 'ol' ? `${counter}. ` : '• ');
}
