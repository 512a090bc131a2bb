import type { MediaType, Permission, Refusal } from './protocol';

/** What the preload world offers to this one. */
export interface ShellForPage {
  openWindow(url: string): void;
  askInBox(kind: 'alert' | 'confirm', text: string): boolean;
  mayUse(permission: Permission, mediaTypes: readonly MediaType[]): Promise<boolean>;
  chooseDisplay(): Promise<'screen' | 'window' | Refusal>;
}

/** What a page may not do unless the program agrees. */
export type Guarded = Pick<ShellForPage, 'mayUse' | 'chooseDisplay'>;

export const shellName = 'shell of the stand-in';
