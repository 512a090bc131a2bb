import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { IconButton } from '#page/ui/controls/Button';
import { ToggleSwitch } from '#page/ui/controls/choices';
import { Icon } from '#page/ui/Icon';
import { isModalOpen } from '#page/ui/overlays/layers';
import { useTranslation } from '#page/ui/text/translation';
import { Pill, PillBadge } from '../Pill';
import { type Dictation, useDictation } from './use-dictation';

/** Grows with the sound level, which is set as a variable so that no frame renders the bar again. */
const GLOW = {
  boxShadow:
    '0 0 calc(16px + 30px * var(--level, 0)) rgb(239 68 68 / calc(0.2 + 0.35 * var(--level, 0)))',
};

interface InlineDictationProps {
  /** See `RichTextEditor`. */
  onDictation?(dictation: Dictation | undefined): void;
  /** Receives the trimmed text, which may be empty. */
  onTranscript(text: string): void;
  onClose(): void;
}

/** Records as soon as it is shown. */
export function InlineDictation({ onDictation, onTranscript, onClose }: InlineDictationProps) {
  const { t } = useTranslation();
  const pill = useRef<HTMLDivElement>(null);
  const [enhanceWithAI, setEnhanceWithAI] = useState(true);
  const { state, stop } = useDictation({
    onLevel: (level) => pill.current?.style.setProperty('--level', String(level)),
    isCovered: () => !pill.current || pill.current.closest('[inert]') !== null,
    onTranscript,
  });
  const report = useEffectEvent((isUnderWay: boolean) =>
    onDictation?.(isUnderWay ? { discard: onClose } : undefined),
  );
  const isUnderWay = state.status !== 'error';
  // The cleanup runs however the bar goes away, and with it the dictation.
  useEffect(() => {
    if (!isUnderWay) return;
    report(true);
    return () => report(false);
  }, [isUnderWay]);
  useEscape(onClose);
  return (
    <Pill
      data-inline-dictation
      ref={pill}
      style={state.status === 'recording' ? GLOW : undefined}
      onClose={onClose}
    >
      {state.status === 'recording' && (
        <>
          <PillBadge className="bg-danger text-surface">
            <Icon name="mic" />
          </PillBadge>
          <span className="size-2 shrink-0 animate-pulse rounded-full bg-danger" />
          <span role="status">{t('dictation.recording')}</span>
          <label className="mx-1 flex items-center gap-2 border-x px-3 text-muted">
            {t('dictation.enhanceWithAI')}
            <ToggleSwitch checked={enhanceWithAI} onChange={setEnhanceWithAI} />
          </label>
          <IconButton
            small
            icon="check"
            title={t('dictation.stop')}
            className="-mr-2 rounded-full"
            onClick={() => void stop(enhanceWithAI)}
          />
        </>
      )}
      {state.status === 'transcribing' && (
        <>
          <PillBadge className="bg-primary text-on-primary">
            <span className="spinner" />
          </PillBadge>
          <span role="status">{t('dictation.transcribing')}</span>
        </>
      )}
      {state.status === 'error' && (
        <>
          <PillBadge className="bg-danger-soft text-danger">
            <Icon name="mic" />
          </PillBadge>
          <span role="alert" className="line-clamp-3 wrap-anywhere text-danger">
            {state.error}
          </span>
        </>
      )}
    </Pill>
  );
}

/** Takes Escape before anything else in the page, except the prompt bar and dialogs. */
function useEscape(onEscape: () => void): void {
  const handleKeyDown = useEffectEvent((event: KeyboardEvent) => {
    if (event.key !== 'Escape' || event.isComposing || isModalOpen()) return;
    if (event.target instanceof Element && event.target.closest('[data-inline-prompt]')) return;
    event.preventDefault();
    onEscape();
  });
  useEffect(() => {
    const listener = (event: KeyboardEvent) => handleKeyDown(event);
    window.addEventListener('keydown', listener, true);
    return () => window.removeEventListener('keydown', listener, true);
  }, []);
}
