/*
 * Lets the user step through the captured frames and delete the one shown. The parent passes the
 * position, the recorder's state tells whether it is the last, and the clicks go to the panel,
 * which changes what is shown.
 */
import { IconButton } from '#page/ui/controls/Button';
import { useTranslation } from '#page/ui/text/translation';
import { useIsRecording, usePanel, usePanelState, useRecorderState } from './context';
import { stepCounterText } from './labels';

/** Browses and deletes steps. It shows under the pointer or the keyboard's focus, unless a menu is open. */
export function NavigationBar({ index }: { readonly index: number }) {
  const { t } = useTranslation();
  const panel = usePanel();
  const isRecording = useIsRecording();
  const isHovered = usePanelState((state) => state.isWindowHovered);
  const isNavigating = usePanelState((state) => state.isNavigating);
  // Selects a boolean, so a new frame redraws the bar for this value only when the answer changes.
  const isLast = useRecorderState(({ frames }) => index === frames.length - 1);
  const counter = useRecorderState((list) => stepCounterText(t, list, isNavigating));
  // The bar is made transparent instead of being removed, because its buttons must stay focusable
  // for the keyboard to bring it back. Previous is off at 0 and next at the last frame, so the
  // positions asked for stay within the list.
  return (
    <nav
      className={`dark absolute bottom-1.5 z-10 flex items-center rounded-full bg-black/80 px-1 text-xs whitespace-nowrap text-ink shadow-md group-has-[[role=menu]]:hidden ${isHovered ? '' : 'opacity-0 has-focus-visible:opacity-100'}`}
    >
      <IconButton
        icon="chevron_left"
        title={t('common.previous')}
        small
        className="rounded-full"
        disabled={!isRecording || index === 0}
        onClick={() => panel.browseTo(index - 1)}
      />
      <span className="px-1">{counter}</span>
      <IconButton
        icon="delete"
        title={t('common.delete')}
        small
        className="rounded-full"
        disabled={!isRecording}
        onClick={() => panel.handleDeleteClick()}
      />
      <IconButton
        icon="chevron_right"
        title={t('common.next')}
        small
        className="rounded-full"
        disabled={!isRecording || isLast}
        onClick={() => panel.browseTo(index + 1)}
      />
    </nav>
  );
}
