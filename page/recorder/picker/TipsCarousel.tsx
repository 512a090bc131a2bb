/*
 * Shows one tip at a time and fades between them. `wanted` moves first, which turns the text
 * transparent; `shown` follows after the fade time and the new text appears. A timer advances
 * `wanted` until an arrow is pressed.
 */
import { useEffect, useState, type ReactNode } from 'react';
import type { Translate } from '#locales/translate';
import { IconButton } from '#page/ui/controls/Button';
import { Icon } from '#page/ui/Icon';
import { useTranslation } from '#page/ui/text/translation';

const rotationMs = 5000;
/**
 * Sets both the CSS transition and the timeout below, so the text is swapped when it has faded
 * out.
 */
const fadeMs = 300;

const keyCap = 'tag font-[inherit] text-ink';

const tips: readonly ((t: Translate) => ReactNode)[] = [
  (t) => (
    <>
      {t('screenPicker.tip1')} <kbd className={keyCap}>⇧ Shift</kbd> {t('screenPicker.tip1b')}
    </>
  ),
  (t) => t('screenPicker.tip2'),
  (t) => (
    <>
      {t('screenPicker.tip3a')} <kbd className={keyCap}>›</kbd> {t('screenPicker.tip3b')}
    </>
  ),
  (t) => (
    <>
      {t('screenPicker.tip4a')} <Icon name="delete" className="align-middle text-[18px]" />{' '}
      {t('screenPicker.tip4b')}
    </>
  ),
];

/** Tips about recording. They rotate until the user browses them. */
export function TipsCarousel() {
  const { t } = useTranslation();
  const [shown, setShown] = useState(0);
  /** Differs from `shown` while that tip fades out. */
  const [wanted, setWanted] = useState(0);
  const [isRotating, setRotating] = useState(true);

  useEffect(() => {
    if (!isRotating) return undefined;
    // The updater form is needed because the effect does not run again per tip; a captured
    // `wanted` would stay at its old value.
    const timer = setInterval(() => setWanted((index) => index + 1), rotationMs);
    return () => clearInterval(timer);
  }, [isRotating]);
  useEffect(() => {
    const timer = setTimeout(setShown, fadeMs, wanted);
    return () => clearTimeout(timer);
  }, [wanted]);

  // The index may leave the range of the four tips: 5 % 4 gives 1, and -1 % 4 stays -1, which `at`
  // reads as the last tip.
  function browse(step: number) {
    setRotating(false);
    setWanted(wanted + step);
  }
  return (
    <footer className="flex items-center gap-2 border-t py-2 pr-4 pl-6 text-sm text-muted">
      <Icon name="tips_and_updates" className="text-[18px] text-warning" />
      <span className="font-semibold text-ink">Tips</span>
      <span aria-hidden>|</span>
      <p
        className="min-w-0 flex-1 transition-opacity"
        style={{ opacity: shown === wanted ? 1 : 0, transitionDuration: `${fadeMs}ms` }}
      >
        {tips.at(shown % tips.length)?.(t)}
      </p>
      <IconButton icon="chevron_left" title="Previous tip" small onClick={() => browse(-1)} />
      <IconButton icon="chevron_right" title="Next tip" small onClick={() => browse(1)} />
    </footer>
  );
}
