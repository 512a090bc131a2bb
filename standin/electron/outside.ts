/** What the program handed to the system: a test reads it here, and nothing is opened then. */
export interface HandedOver {
  readonly to: 'openExternal' | 'openPath' | 'showItemInFolder';
  readonly target: string;
}

export const handedOver: HandedOver[] = [];
