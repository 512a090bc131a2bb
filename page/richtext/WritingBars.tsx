import { useState } from 'react';
import { InlinePrompt } from './ai/InlinePrompt';
import { InlineDictation } from './dictation/InlineDictation';
import type { Dictation } from './dictation/use-dictation';
import type { EditingArea } from './editing-area';

export type WritingBar = 'prompt' | 'dictation';

/** Which bars are open. Opening one remembers the selection, where its text will go. */
export function useWritingBars(area: EditingArea | undefined) {
  const [isOpen, setOpen] = useState({ prompt: false, dictation: false });
  return {
    isOpen,
    open: (bar: WritingBar) => {
      area?.rememberSelection();
      setOpen((bars) => ({ ...bars, [bar]: true }));
    },
    close(bar: WritingBar) {
      setOpen((bars) => ({ ...bars, [bar]: false }));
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
  const { prompt, dictation } = bars.isOpen;
  if (!prompt && !dictation) return null;
  function handleTranscript(text: string) {
    area.restoreSelection();
    if (text) area.insertText(`${text} `);
    bars.close('dictation');
  }
  return (
    <div className="pointer-events-none sticky bottom-0 z-1 flex flex-col items-center gap-2 px-3 pb-3">
      {prompt && <InlinePrompt area={area} onClose={() => bars.close('prompt')} />}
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
