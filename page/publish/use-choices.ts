/*
 * Runs a form's loader in an effect and returns its state and choices. Each result is stored with
 * the settings it was loaded for, so a result for earlier settings counts as not loaded, and the
 * hook reports fetching.
 */
import { useEffect, useState } from 'react';
import { useTranslation } from '#page/ui/text/translation';
import { failureOf, idle, type PublishState } from './publication';

interface Loaded<Settings, Choice> {
  readonly settings: Settings;
  readonly state: PublishState;
  readonly choices: readonly Choice[];
}

/** Loads what a target's form offers, and again only if `settings` change. `load` must be a stable function. */
export function useChoices<Settings, Choice>(
  target: 'wordpress' | 'confluence',
  settings: Settings,
  load: (settings: Settings) => Promise<readonly Choice[]>,
): Omit<Loaded<Settings, Choice>, 'settings'> {
  const { t } = useTranslation();
  const [loaded, setLoaded] = useState<Loaded<Settings, Choice>>();
  useEffect(() => {
    // Every run has its own flag. The cleanup clears it, so a late answer cannot overwrite that of
    // a newer run.
    let isCurrent = true;
    load(settings).then(
      (choices) => isCurrent && setLoaded({ settings, state: idle, choices }),
      (cause: unknown) => {
        console.error(`The ${target} form could not be loaded:`, cause);
        if (isCurrent) setLoaded({ settings, state: failureOf(target, cause), choices: [] });
      },
    );
    return () => {
      isCurrent = false;
    };
  }, [target, settings, load]);
  // Compared by identity: a new object with equal contents loads again.
  if (loaded && loaded.settings === settings) return loaded;
  return {
    state: { status: 'fetching', message: t(`${target}.publish.fetchingSpaces`) },
    choices: [],
  };
}
