/** The ways to take a screenshot. The menu outlives the menu that opens it, so the editor renders it. */
import { type MouseEvent, useEffect } from 'react';
import { create } from 'zustand';
import type { Point } from '#model/geometry';
import {
  type CaptureTarget,
  handleInitiateCapture,
  handleInitiateRegionCapture,
} from '#page/create/captures/screenshot';
import { Button } from '#page/ui/controls/Button';
import { modKey } from '#page/ui/keyboard';
import { ContextMenu, MenuItem } from '#page/ui/overlays/Menu';
import { useTranslation } from '#page/ui/text/translation';
import type { Insertion, StepTarget } from '../commands/command';

/**
 * `key` is both the React key and the last key of the shortcut shown in the menu, so it must be
 * unique. `seconds` is the delay passed to the capture.
 */
const DELAYS = [
  { seconds: 0, label: 'stepGuide.actions.snapshot', icon: 'desktop_windows', key: 'I' },
  { seconds: 3, label: 'stepGuide.actions.delay3s', icon: 'timer', key: '3' },
  { seconds: 5, label: 'stepGuide.actions.delay5s', icon: 'timer', key: '5' },
] as const;

const SECTION_TITLE = 'px-3 py-1 text-xs font-semibold text-muted';

interface OpenMenu {
  /**
   * In viewport coordinates, as taken from the mouse event or the button's rectangle.
   */
  readonly at: Point;
  readonly target: CaptureTarget;
}

/**
 * Undefined while the menu is closed. It lives outside the components, so that a button or menu
 * item can open a menu that is rendered elsewhere.
 */
const useOpenMenu = create<OpenMenu | undefined>(() => undefined);

function openMenu(event: MouseEvent, target: CaptureTarget): void {
  const { x, y, width, height } = event.currentTarget.getBoundingClientRect();
  // A click made with the keyboard has a detail of 0 and no useful pointer position, so the menu
  // opens at the middle of the control. One at x 100 and y 200, 40 wide and 20 high, gives 120 and
  // 210.
  const isKeyPress = event.detail === 0;
  const at = isKeyPress
    ? { x: x + width / 2, y: y + height / 2 }
    : { x: event.clientX, y: event.clientY };
  // `true` replaces the state as a whole instead of merging into the former one.
  useOpenMenu.setState({ at, target }, true);
}

function closeMenu(): void {
  useOpenMenu.setState(undefined, true);
}

/**
 * Renders whatever menu the store holds, or nothing. Choosing an entry starts a capture for the
 * target that was stored on opening.
 */
export function ScreenshotMenu() {
  const { t } = useTranslation();
  const menu = useOpenMenu();
  // Returned as the cleanup, closeMenu runs on unmounting. The store outlives this component, and
  // a menu left in it would show again at the next mounting.
  useEffect(() => closeMenu, []);
  if (!menu) return null;
  return (
    <ContextMenu at={menu.at} className="m-0 [position-area:span-all]" onClose={closeMenu}>
      <p className={SECTION_TITLE}>{t('stepGuide.actions.regionTitle')}</p>
      <MenuItem
        icon="crop"
        shortcut={`${modKey()}+Shift+R`}
        onSelect={() => void handleInitiateRegionCapture(menu.target)}
      >
        {t('stepGuide.actions.captureRegion')}
      </MenuItem>
      <hr />
      <p className={SECTION_TITLE}>{t('stepGuide.actions.screenTitle')}</p>
      {DELAYS.map(({ seconds, label, icon, key }) => (
        <MenuItem
          key={key}
          icon={icon}
          shortcut={`${modKey()}+Shift+${key}`}
          onSelect={() => handleInitiateCapture(menu.target, seconds)}
        >
          {t(label)}
        </MenuItem>
      ))}
    </ContextMenu>
  );
}

/** Opens the menu for a new step. */
export function ScreenshotMenuItem({ guideId, afterStepId }: Insertion) {
  const { t } = useTranslation();
  return (
    <MenuItem
      icon="camera_alt"
      onSelect={(event) => openMenu(event, { type: 'insert', guideId, afterStepId })}
    >
      {t('stepGuide.actions.addScreenshot')}
    </MenuItem>
  );
}

/** Opens the menu for a step's picture. */
export function ScreenshotButton({ guideId, step }: StepTarget) {
  // Only the ids of the guide and the step go into the store, not the step as it was when the menu
  // opened.
  const { t } = useTranslation();
  return (
    <Button
      small
      icon="camera_alt"
      onClick={(event) => openMenu(event, { type: 'update', guideId, stepId: step.id })}
    >
      {t('stepGuide.actions.addScreenshot')}
    </Button>
  );
}
