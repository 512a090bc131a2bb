import { directionOf } from '#model/line-breaks';
import type { Block, Run } from './blocks';
import { withoutTables } from './tables';

/** Collapses white space as a browser does, and drops the line break that only holds a last line open. */
export function visibleRuns(runs: readonly Run[]): Run[] {
  const visible: Run[] = [];
  for (const run of runs) {
    if (run.kind === 'break') trimEnd(visible);
    if (run.kind !== 'text') {
      visible.push(run);
      continue;
    }
    const last = visible.at(-1);
    const isAfterBlank =
      !last || last.kind === 'break' || (last.kind === 'text' && last.text.endsWith(' '));
    const collapsed = run.text.replaceAll(/[ \t\r\n]+/g, ' ');
    const text = isAfterBlank ? collapsed.replace(/^ /, '') : collapsed;
    if (text) visible.push({ ...run, text });
  }
  trimEnd(visible);
  if (visible.at(-1)?.kind === 'break') visible.pop();
  return visible;
}

function trimEnd(runs: Run[]): void {
  const last = runs.at(-1);
  if (last?.kind !== 'text') return;
  const text = last.text.replace(/ $/, '');
  runs.pop();
  if (text) runs.push({ ...last, text });
}

/** Without pictures. */
export function textOfRuns(runs: readonly Run[]): string {
  return runs
    .map((run) => {
      if (run.kind === 'text') return run.text;
      return run.kind === 'break' ? '\n' : '';
    })
    .join('');
}

/** Every text has its own direction. One without letters, such as a date, runs as what surrounds it. */
export function runsRightToLeft(text: string, isSurroundingRightToLeft: boolean): boolean {
  return /\p{L}/u.test(text) ? directionOf(text) === 'rtl' : isSurroundingRightToLeft;
}

/** Without pictures. */
export function textOfBlocks(blocks: readonly Block[]): string {
  const texts = withoutTables(blocks).map((block) => {
    if (block.kind === 'rule') return '';
    return block.kind === 'preformatted' ? block.text : textOfRuns(block.runs);
  });
  return texts.join('\n');
}

/** Whether a description shows neither text nor a picture. */
export function isBlank(blocks: readonly Block[]): boolean {
  return withoutTables(blocks).every(
    (block) =>
      block.kind === 'rule' ||
      (block.kind === 'paragraph' &&
        !block.runs.some((run) => run.kind === 'image') &&
        !textOfRuns(block.runs).trim()),
  );
}
