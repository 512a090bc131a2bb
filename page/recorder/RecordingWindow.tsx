/*
 * Renders the title bar, the picture count or messages, and the buttons from the recorder's store.
 * The only local state is whether the person is being asked to confirm a discard; while that is
 * so, the question replaces the messages and the count. Finishing goes to the caller through
 * onFinish, whereas discarding goes straight to the desktop bridge.
 */
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { kindOf, type ScreenSource } from '#model/capture/records';
import { desktop } from '#page/outside/desktop';
import { Button, IconButton } from '#page/ui/Button';
import { Icon } from '#page/ui/Icon';
import { Notice } from '#page/ui/notices';
import { useTranslation } from '#page/ui/translation';
import type { ScreenRecorder } from './screen-recorder';

interface Props {
  readonly recorder: ScreenRecorder;
  readonly source: ScreenSource;
  readonly onFinish: () => void;
}

/** What a person sees while recording: how many pictures there are, and the two ways to end. */
export function RecordingWindow({ recorder, source, onFinish }: Props) {
  const { t } = useTranslation();
  const error = useStore(recorder.view, (view) => view.error);
  const isFull = useStore(recorder.view, (view) => view.isStepLimitReached);
  // Selecting the length and not the array spares a render when a frame is replaced or moved.
  const count = useStore(recorder.view, (view) => view.frames.length);
  const state = useStore(recorder.view, (view) => view.recorderState);
  // The red dot needs both conditions, because the pause is a flag of its own beside the
  // recorder's state.
  const isRecording = useStore(
    recorder.view,
    (view) => view.recorderState === 'recording' && !view.isPaused,
  );
  const [discarding, setDiscarding] = useState(false);
  // A request to close the window asks first, even when there are no pictures. What the
  // subscription returns becomes the effect's cleanup.
  useEffect(() => desktop.onWindowCloseRequest(() => setDiscarding(true)), []);
  const recorded =
    kindOf(source) === 'window'
      ? t('recorder.capturingWindow', source.name)
      : t('recorder.capturingScreen');
  const title = state === 'error' ? t('recorder.errorTitle') : recorded;

  // Discard asks only when there is something to lose: with 0 pictures it cancels at once, with 3
  // it shows the question. Finish is disabled in the idle and error states, and busy once the
  // recorder has stopped without an error message.
  return (
    <div className="flex h-screen flex-col overflow-hidden border bg-surface text-sm">
      <header className="flex [app-region:drag] items-center gap-1 py-1 pr-2 pl-3">
        {isRecording && <span className="mr-2 size-2.5 flex-none rounded-full bg-[#ef4444]" />}
        <h1 className="min-w-0 flex-1 truncate text-xs font-semibold" title={title}>
          {title}
        </h1>
        <IconButton
          icon="remove"
          title={t('recorder.minimize')}
          className="size-7 min-h-0 [app-region:no-drag]"
          onClick={() => desktop.minimizeRecordingWindow()}
        />
      </header>
      <main className="mx-2 flex min-h-0 flex-1 flex-col gap-2 overflow-auto">
        {discarding ? (
          <p className="p-2">{t('recorder.discardConfirmMessage')}</p>
        ) : (
          <>
            {error && <Notice tone="danger">{error}</Notice>}
            {isFull && <Notice tone="warning">{t('recorder.limitReachedMessage')}</Notice>}
            {state !== 'error' && <Pictures count={count} />}
          </>
        )}
      </main>
      {discarding ? (
        <footer className="flex gap-2 p-2">
          <Button small className="flex-1" onClick={() => setDiscarding(false)}>
            {t('common.cancel')}
          </Button>
          <Button small kind="danger" className="flex-1" onClick={() => desktop.cancelRecording()}>
            {t('recorder.discardConfirm')}
          </Button>
        </footer>
      ) : (
        <footer className="flex gap-2 p-2">
          <Button
            small
            className="flex-1"
            onClick={() => (count ? setDiscarding(true) : desktop.cancelRecording())}
          >
            {t('common.discard')}
          </Button>
          <Button
            small
            kind="primary"
            icon="stop"
            className="flex-1"
            disabled={state === 'idle' || state === 'error'}
            busy={state === 'stopped' && !error}
            onClick={onFinish}
          >
            {t('recorder.finish')}
          </Button>
        </footer>
      )}
    </div>
  );
}

/**
 * With no pictures a tip takes the place of the number; exactly one picture takes the singular
 * word.
 */
function Pictures({ count }: { readonly count: number }) {
  const { t } = useTranslation();
  return (
    <div className="empty flex-1 content-center gap-1 p-4">
      {count ? (
        <>
          <output className="text-2xl font-semibold text-ink">{count}</output>
          <p>{t(count === 1 ? 'common.step' : 'common.steps')}</p>
        </>
      ) : (
        <>
          <Icon name="ads_click" className="text-[32px] text-primary" />
          <p>{t('recorder.emptyStateTip')}</p>
        </>
      )}
    </div>
  );
}
