/*
 * Offers theme, zoom and language as controls inside the account menu. The current theme comes
 * from the session, the language from the translation hook and the percentage from the zoom
 * module, so the controls hold no state of their own. Theme and language are saved asynchronously,
 * and `reportFailure` turns a failed save into an error message; zooming involves no such check.
 */
import { setError } from '#page/hub/messages';
import { useSession } from '#page/session/session';
import { setLang, updateUserSettings } from '#page/session/settings';
import { Button, IconButton } from '#page/ui/controls/Button';
import { Segment } from '#page/ui/controls/choices';
import { currentTranslation, useTranslation } from '#page/ui/text/translation';
import { LanguageSelector } from './LanguageSelector';
import { handleZoom, resetZoom, useZoomPercent, zoomStep } from './zoom';

/** Theme, zoom and language. They leave the account menu open. */
export function AppearanceControls() {
  const { t, lang } = useTranslation();
  const theme = useSession((session) => session.userSettings.theme);
  // Serves as the label of the button that resets the zoom, so the current value and the way back
  // share one place.
  const zoomPercent = useZoomPercent();
  return (
    <div data-menu-controls className="grid gap-2 py-1">
      <div className="flex items-center px-1.5">
        <Segment
          inMenu
          label={t('settings.appearanceTitle')}
          choices={[
            { value: 'light', label: t('settings.lightMode'), icon: 'light_mode' },
            { value: 'dark', label: t('settings.darkMode'), icon: 'dark_mode' },
            { value: 'system', label: t('settings.systemMode'), icon: 'desktop_windows' },
          ]}
          value={theme}
          onChange={(next) => void reportFailure(updateUserSettings({ theme: next }))}
        />
        <span className="flex-1" />
        <IconButton
          small
          role="menuitem"
          icon="zoom_in"
          title="Zoom +"
          onClick={() => handleZoom(zoomStep)}
        />
        <IconButton
          small
          role="menuitem"
          icon="zoom_out"
          title="Zoom -"
          onClick={() => handleZoom(-zoomStep)}
        />
        <Button
          kind="quiet"
          small
          role="menuitem"
          title="Reset to 100%"
          className="w-14 px-0"
          onClick={resetZoom}
        >
          {zoomPercent}%
        </Button>
      </div>
      <div className="flex items-center justify-between pr-1.5 pl-3 text-sm">
        <span className="text-muted">{t('settings.menu.language')}:</span>
        <LanguageSelector
          inMenu
          currentLang={lang}
          onLanguageChange={(code) => void reportFailure(setLang(code))}
        />
      </div>
    </div>
  );
}

/** A choice that was not saved, on a full disk for example, changes back by itself. */
async function reportFailure(saving: Promise<boolean>): Promise<void> {
  // A failed save is expected as `false`. A rejection is not caught here, and since the callers
  // discard the promise, it counts as unhandled. The text is looked up after the wait, in the
  // language that applies by then.
  if (!(await saving)) setError(currentTranslation().t('app.error.autoSave'));
}
