/*
 * Holds the main controls of a recording: pause or resume, finish, and a menu for discarding it.
 * What can be clicked follows from the recorder's state, and the clicks go to the panel or its
 * recorder.
 */
import { Button } from '#page/ui/controls/Button';
import { Menu, MenuItem } from '#page/ui/overlays/Menu';
import { useTranslation } from '#page/ui/text/translation';
import { tutorialTargets } from '#page/ui/tutorial-targets';
import { useIsRecording, usePanel, useRecorderState } from './context';

export function PanelFooter() {
  const { t } = useTranslation();
  const panel = usePanel();
  const isRecording = useIsRecording();
  const recorderState = useRecorderState((state) => state.recorderState);
  const isPaused = useRecorderState((state) => state.isPaused);
  // Counts only while paused: a running recording at the limit can still be paused, but then not
  // resumed.
  const isAtLimit = useRecorderState((state) => state.isPaused && state.isStepLimitReached);
  // Discarding is the only way out of a recording that could not start.
  const hasFailed = recorderState === 'error';
  // Serves as the button's text in any case, but as its tooltip only while the limit does not
  // block it.
  const pauseText = t(isPaused ? 'recorder.resume' : 'recorder.pause');
  // A failed recording is not running, so the menu needs the extra check to stay usable then. For
  // the same reason a failure lifts the tutorial's lock on discarding. Finish shows as busy while
  // the recorder is in its stopped state.
  return (
    <footer className="flex gap-2 p-2">
      <Button
        small
        icon={isPaused ? 'play_arrow' : 'pause'}
        title={isAtLimit ? t('recorder.limitReachedMessage') : pauseText}
        className="flex-1"
        disabled={!isRecording || isAtLimit}
        onClick={() => panel.recorder.togglePause()}
      >
        {pauseText}
      </Button>
      <div className="flex flex-1">
        <Button
          id={tutorialTargets.finishRecording}
          small
          kind="primary"
          icon="stop"
          className="flex-1 rounded-r-none"
          disabled={!isRecording}
          busy={recorderState === 'stopped'}
          onClick={() => panel.finish()}
        >
          {t('recorder.finish')}
        </Button>
        <Menu
          above
          end
          button={(props) => (
            <Button
              {...props}
              small
              kind="primary"
              icon="expand_less"
              aria-label={t('common.options')}
              className="rounded-l-none border-l-on-primary/30 px-1"
              disabled={!isRecording && !hasFailed}
            />
          )}
        >
          <MenuItem
            icon="delete"
            danger
            disabled={panel.config?.isTutorialActive && !hasFailed}
            onSelect={() => panel.askToDiscard()}
          >
            {t('recorder.discardRecording')}
          </MenuItem>
        </Menu>
      </div>
    </footer>
  );
}
