/*
 * Draws the row of controls that stands in for the whole panel while it is collapsed. It keeps no
 * state of its own: it reads the panel's and the recorder's, and its clicks go back to them, which
 * redraws it.
 */
import { IconButton } from '#page/ui/controls/Button';
import { Icon } from '#page/ui/Icon';
import { useTranslation } from '#page/ui/text/translation';
import { animatePanel } from './animate-panel';
import { useIsRecording, usePanel, usePanelState, useRecorderState } from './context';
import { RecordingDot } from './RecordingDot';

/** All that the collapsed window shows. The number of steps is the handle to drag it. */
export function CollapsedTag() {
  const { t } = useTranslation();
  const panel = usePanel();
  const isCollapsed = usePanelState((state) => state.isCollapsed);
  const isRecording = useIsRecording();
  const isPaused = useRecorderState((state) => state.isPaused);
  const stepCount = useRecorderState((state) => state.frames.length);
  // Has to come after the hooks, because React expects the same hooks in the same order on every
  // render.
  if (!isCollapsed) return null;
  // Names what a click will do, not the present state.
  const pauseText = t(isPaused ? 'recorder.resume' : 'recorder.pause');
  // While the recording runs, the middle button shows the dot, and the pause icon takes its place
  // under the pointer. Neither is a text, so the button needs its label.
  return (
    <div
      ref={animatePanel}
      className="recorder-panel flex h-screen items-center justify-evenly overflow-hidden border bg-surface"
    >
      <IconButton
        icon="chevron_left"
        title={t('recorder.expandView')}
        onClick={() => panel.expand()}
      />
      <button
        type="button"
        className="group btn btn-icon"
        title={pauseText}
        aria-label={pauseText}
        disabled={!isRecording}
        onClick={() => panel.recorder.togglePause()}
      >
        {isPaused ? (
          <Icon name="play_arrow" />
        ) : (
          <>
            <Icon name="pause" className="hidden group-hover:block" />
            <span className="group-hover:hidden">
              <RecordingDot isSteady={!isRecording} />
            </span>
          </>
        )}
      </button>
      <output className="grid size-9 cursor-move place-items-center rounded-full bg-primary text-sm font-semibold text-on-primary">
        {stepCount}
      </output>
    </div>
  );
}
