import { useState } from 'react';
import { InlinePrompt } from './ai/InlinePrompt';
import { InlineDictation } from './dictation/InlineDictation';
import type { Dictation } from './dictation/use-dictation';
import type { EditingArea } from './editing-area';
import { followPlace, type LatePlace } from './late-place';

export type WritingBar = 'prompt' | 'dictation';

interface OpenBar {
  /** Where its text will go. Default: the end. */
  readonly place: LatePlace | undefined;
  readonly closing: AbortController;
}

export function useWritingBars(area: EditingArea | undefined) {
  const [open, setOpen] = useState<{ readonly [bar in WritingBar]?: OpenBar }>({});
  return {
    ...open,
    open(bar: WritingBar) {
      // What is typed after a dictation goes on behind its words, also if it was started from another field.
      if (!open[bar]) area?.focus();
      const range = area?.rememberSelection();
      // What has been asked for already keeps its place if the bar is opened again.
      const closing = open[bar]?.closing ?? new AbortController();
      const place = area && range && followPlace(area.element, range, closing.signal);
      setOpen((bars) => ({ ...bars, [bar]: { place, closing } }));
    },
    close(bar: WritingBar) {
      open[bar]?.closing.abort();
      setOpen((bars) => ({ ...bars, [bar]: undefined }));
    },
  };
}

interface WritingBarsProps {
  readonly area: EditingArea;
  readonly bars: ReturnType<typeof useWritingBars>;
  onDictation?(dictation: Dictation | undefined): void;
}

/** The AI prompt and the dictation bar, pinned to the bottom of the editor's visible part. */
export function WritingBars({ area, bars, onDictation }: WritingBarsProps) {
  const { prompt, dictation } = bars;
  if (!prompt && !dictation) return null;
  function handleTranscript(text: string) {
    area.takeFocusFrom('[data-inline-dictation]');
    if (text) area.changeLate(dictation?.place?.(), () => area.insertText(`${text} `));
    bars.close('dictation');
  }
  return (
    <div className="pointer-events-none sticky bottom-0 z-1 flex flex-col items-center gap-2 px-3 pb-3">
      {prompt && (
        <InlinePrompt area={area} place={prompt.place} onClose={() => bars.close('prompt')} />
      )}
      {dictation && (
        <InlineDictation
          onDictation={onDictation}
          onTranscript={handleTranscript}
          onClose={() => bars.close('dictation')}
        />
      )}
    </div>
  );
}
