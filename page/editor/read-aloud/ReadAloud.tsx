/*
 * Shows the controls of reading aloud: a button that starts a reading, and a bar that steps
 * through, pauses and stops it. Both take their state from the playback store and change it
 * through its handlers, while `useSpeech`, run by `ReadAloud`, does the speaking. The layers must
 * keep their order: the dimmed page at 45, the item being read at 46, the bar at 47.
 */
import { useEffect, useRef } from 'react';
import { IconButton } from '#page/ui/controls/Button';
import { useTranslation } from '#page/ui/text/translation';
import { useOpener } from '../use-opener';
import {
  handleNextStep,
  handlePlayPause,
  handlePreviousStep,
  handleStopPlayback,
  useIsReading,
  usePlayback,
} from './playback';
import { useSpeech } from './use-speech';

/** Lifts the item being read out of the dimmed page. */
export const SPOTLIGHT = 'relative z-46 scale-102 shadow-lg';

/** The voice, the dimmed page and the playback bar. */
export function ReadAloud() {
  const { t } = useTranslation();
  const isReading = useIsReading();
  // The dimming follows playing, not reading, so a pause gives the page back while the bar stays.
  const isPlaying = usePlayback((playback) => playback.isPlaying);
  const playPause = useRef<HTMLButtonElement>(null);
  useSpeech();
  // This must run after the render that lifts `inert`, since an inert button cannot take the
  // focus. `preventScroll` leaves the scrolling to the item being read.
  useEffect(() => {
    if (isReading) playPause.current?.focus({ preventScroll: true });
    else playPause.current?.blur();
  }, [isReading]);
  return (
    <>
      {isPlaying && (
        <div role="none" className="fixed inset-0 z-45 bg-black/75" onClick={handleStopPlayback} />
      )}
      <div
        inert={!isReading}
        className={`toolbar fixed inset-x-0 bottom-8 z-47 mx-auto w-fit bg-raised shadow-lg duration-300 ${isReading ? 'transition' : 'invisible translate-y-24 opacity-0 transition-all'}`}
      >
        <IconButton icon="chevron_left" title={t('common.previous')} onClick={handlePreviousStep} />
        <IconButton
          ref={playPause}
          icon={isPlaying ? 'pause' : 'play_arrow'}
          title={t(isPlaying ? 'common.pause' : 'common.play')}
          onClick={handlePlayPause}
        />
        <IconButton icon="chevron_right" title={t('common.next')} onClick={handleNextStep} />
        <IconButton icon="stop" title={t('common.stop')} onClick={handleStopPlayback} />
      </div>
    </>
  );
}

/** Starts a reading from the toolbar. */
export function PlayButton() {
  const { t } = useTranslation();
  const isReading = useIsReading();
  const opener = useOpener(isReading);
  // The bar has its own play button by then. The return stands after the hooks because React needs
  // them in the same order on each render.
  if (isReading) return null;
  return (
    <IconButton
      ref={opener}
      small
      icon="play_circle"
      title={t('common.play')}
      onClick={handlePlayPause}
    />
  );
}
