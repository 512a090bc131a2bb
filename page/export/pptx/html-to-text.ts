import type { ListItem, TextBlock } from '../rich-text/blocks';
import { readBlocks } from '../rich-text/read-blocks';
import { textOfRuns, visibleRuns } from '../rich-text/runs';
import { withoutTables } from '../rich-text/tables';

const LEVEL_INDENT = '    ';

/** A description as plain text: a line for each block, list item and table row. */
export function htmlToText(html: string): string {
  return withoutTables(readBlocks(html))
    .map(lineOf)
    .filter((line) => line.trim())
    .join('\n');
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
