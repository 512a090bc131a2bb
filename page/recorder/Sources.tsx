/*
 * Lists what can be recorded and opens the recorder window for the source that is clicked. The
 * capture rules are fetched first and decide whether the list fills itself or waits for the
 * refresh button. The options live here until a click sends them along with the source, the
 * language and the user.
 */
import { useEffect, useState } from 'react';
import type { ScreenSource } from '#model/capture/records';
import { desktop } from '#page/outside/desktop';
import { currentSession } from '#page/session/session';
import { Button } from '#page/ui/Button';
import { Checkbox } from '#page/ui/choices';
import { Notice } from '#page/ui/notices';
import { useTranslation } from '#page/ui/translation';
import { useRecordings } from './recordings';

/**
 * One value holds either the list or the failure, so a new listing replaces an error and the other
 * way round.
 */
type Listing = readonly ScreenSource[] | 'failed';

function listSources(show: (listing: Listing) => void): void {
  // The rejection handler is the second argument of then, so it covers the request and not an
  // exception from show.
  desktop.getScreenSources().then(show, () => show('failed'));
}

/** What can be recorded: a click on it begins. */
export function Sources() {
  const { t, lang } = useTranslation();
  const [sources, setSources] = useState<Listing>([]);
  // Undefined until the answer arrives, which holds back the automatic listing below.
  const [rules, setRules] = useState<Awaited<ReturnType<typeof desktop.getCaptureRules>>>();
  useEffect(() => void desktop.getCaptureRules().then(setRules), []);
  // Windows come and go while the person is in another one, or records.
  useEffect(() => {
    // Where listing opens a dialog, refreshing on focus would bring it up unasked, so there only
    // the button lists.
    if (!rules || rules.listingOpensDialog) return undefined;
    const refresh = () => listSources(setSources);
    refresh();
    window.addEventListener('focus', refresh);
    const unsubscribe = useRecordings.subscribe(refresh);
    return () => {
      unsubscribe();
      window.removeEventListener('focus', refresh);
    };
  }, [rules]);
  const [options, setOptions] = useState({
    withAudio: false,
    captureActiveWindow: false,
    captureWithEnter: false,
  });
  // The session is read at the click, so the recording goes to whoever is signed in then.
  const record = (source: ScreenSource) =>
    desktop.showRecorderWindow({
      source,
      ...options,
      withCamera: false,
      language: lang,
      userId: currentSession().user?.uid ?? '',
      noAiDescriptions: true,
      autoFocus: false,
      isTutorialActive: false,
    });

  // The spread keeps the other options as they were.
  const option = (name: keyof typeof options, label: string) => (
    <Checkbox
      checked={options[name]}
      onChange={(checked) => setOptions({ ...options, [name]: checked })}
    >
      {label}
    </Checkbox>
  );

  return (
    <>
      <div className="flex flex-wrap items-center gap-4">
        {option('withAudio', t('screenPicker.micTitle'))}
        {option('captureActiveWindow', t('screenPicker.captureActiveWindowTitle'))}
        {option('captureWithEnter', t('screenPicker.captureWithEnter'))}
        <Button small icon="refresh" className="ml-auto" onClick={() => listSources(setSources)}>
          {t('screenPicker.refresh')}
        </Button>
      </div>
      {sources === 'failed' ? (
        <Notice tone="danger">
          {t('screenPicker.error.loadSources')}{' '}
          {rules?.terminalHoldsRights && t('permissions.terminalHint')}
        </Notice>
      ) : (
        <ul className="grid grid-cols-[repeat(auto-fill,minmax(180px,1fr))] gap-4">
          {sources.map((source) => (
            <li key={source.id}>
              <button
                type="button"
                className="card w-full p-2 text-left"
                data-source={source.id}
                onClick={() => record(source)}
              >
                {source.thumbnail && (
                  <img
                    src={source.thumbnail}
                    alt=""
                    className="aspect-video w-full object-contain"
                  />
                )}
                <span className="mt-2 block truncate text-sm">{source.name}</span>
              </button>
            </li>
          ))}
        </ul>
      )}
    </>
  );
}
