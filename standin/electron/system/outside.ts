/** Something the app asked the OS to open. Under test it is recorded instead of opened. */
export interface HandedOver {
  readonly to: 'openExternal' | 'openPath' | 'showItemInFolder';
  readonly target: string;
}

export const handedOver: HandedOver[] = [];
