/** The entries of the New menu that are pinned to the header. All accounts on this machine share them. */
import { create } from 'zustand';
import { addNotification } from '#page/hub/jobs/notifications';
import { preference } from '#page/outside/preference';
import { currentTranslation } from '#page/ui/text/translation';

const maxPins = 8;

const storedPins = preference<readonly string[]>('pinnedShortcuts', [], {
  parse: (stored) =>
    Array.isArray(stored) && stored.every((id) => typeof id === 'string') ? stored : undefined,
});

/** Ids that no entry has keep their place, and count toward the limit: another version may know them. */
const usePins = create(() => ({ pins: storedPins.get() }));

export function usePinnedShortcuts(): readonly string[] {
  return usePins(({ pins }) => pins);
}

export function handleTogglePin(id: string): void {
  const { pins } = usePins.getState();
  if (pins.includes(id)) return savePins(pins.filter((other) => other !== id));
  if (pins.length < maxPins) return savePins([...pins, id]);
  const { t } = currentTranslation();
  addNotification({ status: 'error', title: t('common.maxPinsReached') });
}

/** Puts a pin in the place of another. Those between them shift toward its old place. */
export function movePin(id: string, targetId: string): void {
  const { pins } = usePins.getState();
  const from = pins.indexOf(id);
  const to = pins.indexOf(targetId);
  if (from < 0 || to < 0 || from === to) return;
  savePins(pins.toSpliced(from, 1).toSpliced(to, 0, id));
}

function savePins(pins: readonly string[]): void {
  usePins.setState({ pins });
  storedPins.set(pins);
}
