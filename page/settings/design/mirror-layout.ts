import { reuseEqualParts, type Change } from '#model/account/fields';
import {
  DEFAULT_LAYOUT_SETTINGS,
  mergeLayoutSettings,
  type LayoutSettings,
  type LayoutSlots,
} from '#model/account/layout';
import { currentSession, onSessionChange, type Session } from '#page/session/session';
import { updateUserSettings } from '#page/session/settings';

/**
 * Keeps the layout of the user document equal to the layout in force, so that it outlasts the active template.
 * Returns the function that stops it.
 */
export function mirrorLayoutInForce(): () => void {
  copyLayout(currentSession());
  return onSessionChange((session, before) => {
    if (session.userSettings.layoutSettings !== before.userSettings.layoutSettings)
      copyLayout(session);
  });
}

function copyLayout({ userDocument, userSettings }: Session): void {
  if (!userDocument) return;
  const stored = asReplacement(userDocument.layoutSettings);
  const layoutSettings = asReplacement(userSettings.layoutSettings);
  const isEqual = reuseEqualParts(stored, layoutSettings) === stored;
  if (!isEqual) void updateUserSettings({ layoutSettings });
}

/** Settings are merged when saved, so whatever the layout lacks has to be cleared with null. */
function asReplacement(layout: LayoutSettings): Change<LayoutSettings> {
  const { fontFamily, header, footer, coverPage } = mergeLayoutSettings(
    layout,
    DEFAULT_LAYOUT_SETTINGS,
  );
  return {
    fontFamily,
    header: slotsAsReplacement(header),
    footer: slotsAsReplacement(footer),
    coverPage: {
      backgroundTemplateConfig: null,
      contentBackgroundTemplateConfig: null,
      ...coverPage,
    },
  };
}

function slotsAsReplacement({ left, right }: LayoutSlots): Change<LayoutSlots> {
  return { left: { value: null, ...left }, right: { value: null, ...right } };
}
