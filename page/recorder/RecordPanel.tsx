import { useEffect, useState } from 'react';
import { create } from 'zustand';
import type {
  ClickFrame,
  RecordingMessage,
  RecordingResult,
  ScreenSource,
} from '#model/capture/records';
import { urlOf } from '#page/drawing/blob-url';
import { desktop } from '#page/outside/desktop';
import { currentSession, useSession } from '#page/session/session';
import { Button } from '#page/ui/Button';
import { Checkbox } from '#page/ui/choices';
import { Notice } from '#page/ui/notices';
import { useTranslation } from '#page/ui/translation';
import { fromMessage } from './recording-message';

/** The last recording of each person, by uid. It is there again after signing out and in. */
const useRecordings = create<Readonly<Record<string, RecordingResult>>>(() => ({}));

const keep = (message: RecordingMessage) =>
  useRecordings.setState({ [message.userId]: fromMessage(message) });

/** Records a screen or a window, and shows what came of it, until guides are made of recordings. */
export function RecordPanel() {
  const { t } = useTranslation();
  const userId = useSession(({ user }) => user?.uid ?? '');
  const result = useRecordings((recordings) => recordings[userId]);
  useEffect(() => desktop.onProcessRecording(keep), []);
  return (
    <section className="grid max-w-[1000px] gap-6">
      <h2 className="text-xl font-semibold">{t('recorder.title')}</h2>
      <Sources />
      {result && <Recording key={result.file?.name} result={result} />}
    </section>
  );
}

type Listing = readonly ScreenSource[] | 'failed';

function listSources(show: (listing: Listing) => void): Promise<void> {
  return desktop.getScreenSources().then(show, () => show('failed'));
}

function Sources() {
  const { t, lang } = useTranslation();
  const [sources, setSources] = useState<Listing>([]);
  useEffect(() => void listSources(setSources), []);
  const [options, setOptions] = useState({
    withAudio: false,
    captureActiveWindow: false,
    captureWithEnter: false,
  });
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
        <Button
          small
          icon="refresh"
          className="ml-auto"
          onClick={() => void listSources(setSources)}
        >
          {t('screenPicker.refresh')}
        </Button>
      </div>
      {sources === 'failed' ? (
        <Notice tone="danger">{t('screenPicker.error.loadSources')}</Notice>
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

function Recording({ result }: { readonly result: RecordingResult }) {
  const { t } = useTranslation();
  const { file, clickFrames } = result;
  const video = file && urlOf(file);
  return (
    <>
      {file && (
        <div className="grid gap-2">
          {/* oxlint-disable-next-line jsx-a11y/media-has-caption -- nobody has written any yet */}
          <video src={video} controls className="w-full rounded-md border" />
          <a href={video} download={file.name} className="btn btn-primary justify-self-start">
            {t('common.save')}
          </a>
        </div>
      )}
      <ol className="grid grid-cols-2 gap-4">
        {clickFrames.map((step, index) => (
          <li key={index}>
            <Picture step={step} />
          </li>
        ))}
      </ol>
    </>
  );
}

/** A picture with its click marked. */
function Picture({ step }: { readonly step: ClickFrame }) {
  const { frame, width, height, clickPoint } = step;
  return (
    <figure className="relative overflow-hidden rounded-md border">
      <img src={urlOf(frame)} alt="" className="w-full" />
      {clickPoint && (
        <i
          className="click-ripple size-6"
          style={{
            left: `${(clickPoint.x / width) * 100}%`,
            top: `${(clickPoint.y / height) * 100}%`,
          }}
        />
      )}
    </figure>
  );
}
