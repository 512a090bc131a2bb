/** The main window, the tray and the application. */
import type { VersionManifest } from '#model/version-manifest';
import { event, oneWay, request } from './channel';

export type TrayAction = 'open' | 'new';

export const windowChannels = {
  minimizeWindow: oneWay('minimize-window'),
  maximizeWindow: request<[], boolean>('maximize-window'),
  closeWindow: oneWay('close-window'),
  onWindowMaximizedStateChanged: event<[maximized: boolean]>('window-maximized-state-changed'),
  onWindowCloseRequest: event('on-window-close-request', 'main', 'recorder'),
  /** Windows is shutting down, and will end the program without a close request. */
  onSessionEnd: event('session-end'),
  forceWindowClose: oneWay('force-window-close'),
  /** The user answered a close request by staying. */
  cancelWindowClose: oneWay('cancel-window-close'),
  getVersion: request<[], string>('get-version', 'main', 'recorder'),
  /** Null if none is configured, or if the server has no usable one. */
  getVersionManifest: request<[], VersionManifest | null>('get-version-manifest'),
  openExternal: oneWay<[url: string]>('open-external-url', 'main', 'recorder'),
  updateUserStatus: oneWay<[isLoggedIn: boolean]>('update-user-status'),
  onTrayAction: event<[action: TrayAction]>('tray-action'),
};
