const BULLET = '* ';

/** Converts bold, italics, "* " lists and paragraphs, and nothing else. The result is not sanitized. */
export function markdownToHtml(text = ''): string {
  const lines = text
    .replace(/\*\*(.*?)\*\*/g, '<strong>$1</strong>')
    .replace(/\*(.*?)\*/g, '<em>$1</em>')
    .split(/\r?\n/);
  const isItem = (index: number) => lines[index]?.trim().startsWith(BULLET);
  return lines
    .map((line, index) => {
      if (!isItem(index)) return line.trim() ? `<p>${line}</p>` : '';
      const start = isItem(index - 1) ? '' : '<ul>';
      const end = isItem(index + 1) ? '' : '</ul>';
      return `${start}<li>${line.trim().slice(BULLET.length)}</li>${end}`;
    })
    .join('');
}
