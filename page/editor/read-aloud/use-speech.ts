/*
 * Turns the state of the playback store into speech. An effect reads the item at the current
 * position and returns the function that stops it, so a new position, a pause or changed texts
 * silence the old item first. When an item ends, a timer moves the store to the next position,
 * which runs the effect again.
 */
import { useEffect } from 'react';
import { useShallow } from 'zustand/react/shallow';
import type { Guide } from '#model/guide/guide';
import { isOn } from '#model/guide/switches';
import { setError } from '#page/hub/messages';
import { currentHub, useHub } from '#page/hub/store';
import { plainText } from '#page/ui/text/plain-text';
import { currentTranslation } from '#page/ui/text/translation';
import { languageOf } from '../ai/run-task';
import { cardElementId, scrollToMiddle } from '../scrolling';
import { DESCRIPTION, handleNextStep, handleStopPlayback, usePlayback } from './playback';
import { speak } from './speak';

const PAUSE_BETWEEN_ITEMS_MS = 1000;

interface Item {
  readonly elementId: string;
  readonly text: string;
  readonly language: string | undefined;
}

/** Speaks the current item. After a pause or a change of the texts, it starts that item again. */
export function useSpeech(): void {
  // A pause looks like having no position, so the effect's clean-up cuts the speech off.
  const position = usePlayback((playback) => (playback.isPlaying ? playback.position : undefined));
  // The entries are compared one by one, so a change elsewhere in the guide does not interrupt the
  // speech.
  const texts = useHub(
    useShallow(({ currentGuide: guide }) =>
      guide ? [guide.steps, guide.language, guide.title, guide.description] : undefined,
    ),
  );
  useEffect(() => {
    const { currentGuide } = currentHub();
    if (texts && currentGuide && position !== undefined) return read(currentGuide, position);
  }, [position, texts]);
  // The handler is itself the clean-up: leaving the editor ends the reading.
  useEffect(() => handleStopPlayback, []);
}

/** Returns the function that stops it. */
function read(guide: Guide, position: number): (() => void) | undefined {
  const item = position === DESCRIPTION ? descriptionItem(guide) : stepItem(guide, position);
  // Without a description the steps can still be read. A step that fails ends the reading, or a
  // broken voice would run through the whole guide.
  const giveUp = position === DESCRIPTION ? handleNextStep : handleStopPlayback;
  if (!item) {
    giveUp();
    return undefined;
  }
  scrollToMiddle(document.getElementById(item.elementId));
  let timer: number | undefined;
  const stopSpeaking = speak({
    ...item,
    onEnd() {
      // The clean-up clears this timer, so pressing Next during the pause does not advance twice.
      timer = window.setTimeout(handleNextStep, PAUSE_BETWEEN_ITEMS_MS);
    },
    onError() {
      setError(currentTranslation().t('stepGuide.readAloudFailed'));
      giveUp();
    },
  });
  return () => {
    clearTimeout(timer);
    stopSpeaking();
  };
}

function descriptionItem(guide: Guide): Item | undefined {
  const text = plainText(guide.description ?? '');
  if (!text || !isOn(guide, 'descriptionVisible')) return undefined;
  return { elementId: 'guide-description-container', text, language: languageOf(guide) };
}

function stepItem({ steps, language }: Guide, index: number): Item | undefined {
  const step = steps[index];
  // The position can lie past the end after the last step was deleted.
  if (!step) return undefined;
  const text = `${step.title}. ${plainText(step.description)}`;
  return { elementId: cardElementId(step.id), text, language };
}
