/*
 * Explains that macOS withholds screen recording and offers two ways on: opening the system
 * settings, or listing the sources again through `onRetry`.
 */
import { desktop } from '#page/outside/desktop';
import { Button } from '#page/ui/controls/Button';
import { Empty } from '#page/ui/notices';
import { useTranslation } from '#page/ui/text/translation';

const screenRecordingSettings =
  'x-apple.systempreferences:com.apple.preference.security?Privacy_ScreenCapture';

interface PermissionPanelProps {
  /**
   * True adds a paragraph about a program that was started from a terminal.
   */
  readonly terminalHoldsRights: boolean;
  /**
   * The picker passes its `refresh`, which clears the listing, so this panel gives way to the
   * spinner.
   */
  onRetry(): void;
}

/** Shown on macOS while the program may not record the screen. */
export function PermissionPanel({ terminalHoldsRights, onRetry }: PermissionPanelProps) {
  const { t } = useTranslation();
  return (
    <Empty
      icon="lock"
      title={t('permissions.screenRecording.title')}
      className="m-auto max-w-lg border-0"
    >
      <p>{t('permissions.screenRecording.description')}</p>
      {terminalHoldsRights && <p>{t('permissions.terminalHint')}</p>}
      <div className="mt-4 flex flex-wrap justify-center gap-3">
        <Button icon="refresh" onClick={onRetry}>
          {t('common.retry')}
        </Button>
        <Button kind="primary" onClick={() => desktop.openExternal(screenRecordingSettings)}>
          {t('permissions.openSettings')}
        </Button>
      </div>
    </Empty>
  );
}
