import type { MediaType, Permission, Refusal } from './protocol';

/** What the preload world offers to this one. */
export interface ShellForPage {
  openWindow(url: string): void;
  mayUse(permission: Permission, mediaTypes: readonly MediaType[]): Promise<boolean>;
  chooseDisplay(): Promise<'screen' | 'window' | Refusal>;
}

export const shellName = 'shell of the stand-in';
