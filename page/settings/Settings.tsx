/*
 * Draws the settings screen: a header, a menu of tabs and the component of the chosen tab. Only
 * that one tab is mounted, so drafts and integration values live in modules outside it and are
 * reset when the whole screen goes. The back button and the modal's own closing both run `close`,
 * which asks about unsaved values before it tells the parent.
 */
import { Suspense, useEffect, useId, useState } from 'react';
import { advanceTutorial } from '#page/hub/tutorial';
import { confirmLeavingSettings, reportUnsavedSettings } from '#page/hub/settings-screen';
import { useSession } from '#page/session/session';
import { Button } from '#page/ui/controls/Button';
import { Icon } from '#page/ui/Icon';
import { Modal } from '#page/ui/overlays/Dialog';
import { useTranslation } from '#page/ui/text/translation';
import { tutorialTargets } from '#page/ui/tutorial-targets';
import { openDesigner } from './design/designer';
import { mirrorLayoutInForce } from './design/mirror-layout';
import { hasDrafts, resetDrafts } from './drafts';
import { hasUnsavedValues } from './integrations/use-form-values';
import { resetIntegrationsView } from './integrations/view-state';
import { settingsTabs, type SettingsTab, type SettingsTabKey } from './tabs';

interface SettingsProps {
  /** The tab to start on; the first one by default. */
  readonly tab?: SettingsTabKey;
  /** The template to open in the designer; the active one by default. */
  readonly editTemplateId?: string;
  /**
   * Called only once leaving is agreed to. The screen does not remove itself; the parent has to.
   */
  onClose(): void;
}

/**
 * Typed as plain rows, so that optional members such as `isShown` can be read on each of them.
 */
const allTabs: readonly SettingsTab[] = settingsTabs;

/** The settings screen. It covers the window below the title bar. */
export function Settings({ tab, editTemplateId, onClose }: SettingsProps) {
  const { t } = useTranslation();
  const titleId = useId();
  const user = useSession((session) => session.userSettings);
  // `tab` gives the starting value only; changing the prop later does not switch the tab.
  const [chosenKey, setChosenKey] = useState<string | undefined>(tab);
  const tabs = allTabs.filter((row) => row.isShown?.(user) ?? true);
  // A tab that the user's settings hide cannot stay current: the first shown tab takes its place.
  // Rows without `isShown` are always listed.
  const current = tabs.find(({ key }) => key === chosenKey) ?? tabs[0];

  useEffect(() => openDesigner(editTemplateId), [editTemplateId]);
  // The reset is returned, not called, so React runs it as the clean-up when the screen closes.
  // The same holds for the drafts below.
  useEffect(() => resetIntegrationsView, []);
  useEffect(() => resetDrafts, []);
  useEffect(() => mirrorLayoutInForce(), []);
  // Hands over a function, not a value, so that the answer reflects what is unsaved at the time of
  // asking.
  useEffect(() => reportUnsavedSettings(() => hasDrafts() || hasUnsavedValues()), []);

  // Runs for clicks in the menu only. Starting on the design tab through `tab` does not advance
  // the tutorial.
  function choose(key: string) {
    setChosenKey(key);
    if (key === 'design') advanceTutorial('CREATE_TEMPLATE');
  }
  async function close() {
    // Some fields report their value only when they lose the focus, which Escape does not take from them.
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
    // Comes after the blur, whose handlers run synchronously, so values reported there are
    // counted. If the user chooses to stay, nothing further happens.
    if (await confirmLeavingSettings()) onClose();
  }
  return (
    <Modal
      aria-labelledby={titleId}
      scrimClassName="grid-cols-1 grid-rows-1 overflow-hidden p-0"
      className="flex h-full max-w-none flex-col overflow-hidden rounded-none border-0 bg-page p-0"
      onClose={() => void close()}
    >
      <header className="flex h-16 flex-none items-center gap-3 border-b bg-surface px-6">
        <Icon name="settings" className="text-muted" />
        <h1 id={titleId} className="flex-1 text-xl font-semibold">
          {t('settings.title')}
        </h1>
        <Button id={tutorialTargets.closeSettings} icon="chevron_left" onClick={() => void close()}>
          {t('common.back')}
        </Button>
      </header>
      <div className="flex min-h-0 flex-1">
        <nav className="flex w-60 flex-none flex-col gap-1 overflow-y-auto border-r bg-surface p-3">
          {tabs.map((row) => (
            <button
              key={row.key}
              type="button"
              id={row.buttonId}
              className="menu-item"
              aria-current={row === current ? 'page' : undefined}
              data-autofocus={row === current || undefined}
              onClick={() => choose(row.key)}
            >
              <Icon name={row.icon} />
              {row.label(t)}
            </button>
          ))}
        </nav>
        {current && (
          <div
            key={current.key}
            className={`min-w-0 flex-1 ${current.fillsHeight ? 'overflow-hidden' : 'overflow-y-auto p-8 [scrollbar-gutter:stable]'}`}
          >
            <Suspense>
              <current.Component />
            </Suspense>
          </div>
        )}
      </div>
    </Modal>
  );
}
