import type { ReactNode } from 'react';

export interface Piece {
  readonly name: string;
  /** When to use it. */
  readonly use: string;
  /** All that there is to see of it. Dialogs open from buttons. */
  show(): ReactNode;
}
