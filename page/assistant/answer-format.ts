/** The assistant's answers: lightly formatted text, with markers that name guides. */
import { escapeMarkup } from '#model/markup';

export type AnswerPart =
  | { readonly kind: 'text'; readonly text: string }
  | { readonly kind: 'guide'; readonly id: string };

const GUIDE_MARKER = /\[GUIDE:([^\]\r\n]+)\]/;
const BOLD = /\*\*(.*?)\*\*/g;
const BULLET = '* ';
const BREAK_OUTSIDE_LIST = /\n(?![^\S\n]*\* )/;

/**
 * Cuts an answer at its guide markers, and its text between paragraphs. While an answer grows, only its last
 * part then has to be formatted again.
 */
export function splitAnswer(answer: string): AnswerPart[] {
  // With a capturing group, `split` returns the texts at even positions and the ids at odd ones.
  return answer.split(GUIDE_MARKER).flatMap<AnswerPart>((piece, index) => {
    if (index % 2 === 1) return { kind: 'guide', id: piece.trim() };
    const blocks = piece.split(BREAK_OUTSIDE_LIST).filter((text) => text.trim());
    return blocks.map((text) => ({ kind: 'text', text }));
  });
}

/** Knows paragraphs, flat lists and bold text. Everything else, markup included, stays text. */
export function formatAIResponseToHtml(text: string): string {
  let html = '';
  let isInList = false;
  for (const line of escapeMarkup(text).split('\n')) {
    const trimmed = line.trim();
    const isItem = trimmed.startsWith(BULLET);
    if (isItem !== isInList) html += isItem ? '<ul>' : '</ul>';
    isInList = isItem;
    if (isItem) html += `<li>${withBold(trimmed.slice(BULLET.length))}</li>`;
    else if (trimmed) html += `<p>${withBold(line)}</p>`;
  }
  return isInList ? `${html}</ul>` : html;
}

function withBold(line: string): string {
  return line.replace(BOLD, '<strong>$1</strong>');
}
