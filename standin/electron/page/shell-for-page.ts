import type { MediaType, Permission, CaptureError } from './protocol';

/** The API that the preload world exposes to the main world. */
export interface ShellForPage {
  openWindow(url: string): void;
  showBlockingDialog(kind: 'alert' | 'confirm', text: string): boolean;
  mayUse(permission: Permission, mediaTypes: readonly MediaType[]): Promise<boolean>;
  chooseDisplay(): Promise<'screen' | 'window' | CaptureError>;
}

/** The actions that need the app's permission. */
export type Guarded = Pick<ShellForPage, 'mayUse' | 'chooseDisplay'>;

export const shellName = 'shell of the stand-in';
