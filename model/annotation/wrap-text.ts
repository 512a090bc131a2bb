/** The lines of a text annotation. `fits` tells whether a line is narrow enough for its box. */
export function wrapText(text: string, fits: (line: string) => boolean): string[] {
  return text.split(/\r?\n/).flatMap((paragraph) => wrapParagraph(paragraph, fits));
}

/** An empty paragraph gives one empty line. */
function wrapParagraph(paragraph: string, fits: (line: string) => boolean): string[] {
  const lines: string[] = [];
  let line = '';
  for (let word of paragraph.split(' ')) {
    while (word && !fits(word)) {
      if (line) lines.push(line);
      line = '';
      const start = longestStart(word, fits);
      lines.push(start);
      word = word.slice(start.length);
    }
    if (!word) continue;
    const candidate = line ? `${line} ${word}` : word;
    if (fits(candidate)) {
      line = candidate;
    } else {
      lines.push(line);
      line = word;
    }
  }
  if (line || lines.length === 0) lines.push(line);
  return lines;
}

/** At least one character, even if it does not fit. An emoji or a letter with its accent is never split. */
function longestStart(word: string, fits: (line: string) => boolean): string {
  let start = '';
  for (const { segment } of new Intl.Segmenter().segment(word)) {
    if (start && !fits(start + segment)) break;
    start += segment;
  }
  return start;
}
