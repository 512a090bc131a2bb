/*
 * Renders the counted words as buttons in centred rows. layOutCloud decides the rows, sizes and
 * vertical shifts; a press hands the word to the caller.
 */
import { layOutCloud } from '#model/assistant/word-cloud';
import type { WordCount } from '#model/assistant/words';

interface Props {
  /** Highest count first. */
  readonly words: readonly WordCount[];
  /**
   * Gets the bare word, without its count.
   */
  onWordClick(word: string): void;
}

export function WordCloud({ words, onWordClick }: Props) {
  // An empty row would still take up a gap in the grid, and it has no first word to serve as its
  // key. Words also key the buttons, so a word must not occur twice in a row.
  const rows = layOutCloud(words).filter((row) => row.length > 0);
  return (
    <div className="grid grid-cols-1 gap-6">
      {rows.map((row) => (
        <div
          key={row[0]?.word}
          className="flex flex-wrap items-center justify-center gap-x-4 gap-y-6"
        >
          {row.map(({ word, count, fontSize, paddingY, paddingX, shift }) => (
            <button
              key={word}
              type="button"
              title={`${word} (${count})`}
              className="m-0.5 max-w-full truncate rounded-full bg-primary leading-none font-bold text-on-primary shadow-sm transition-[scale] hover:scale-110"
              style={{
                fontSize: `${fontSize}rem`,
                padding: `${paddingY}rem ${paddingX}rem`,
                translate: `0 ${shift}px`,
              }}
              onClick={() => onWordClick(word)}
            >
              {word}
            </button>
          ))}
        </div>
      ))}
    </div>
  );
}
