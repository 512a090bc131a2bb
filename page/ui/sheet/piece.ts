import type { ReactNode } from 'react';

export interface Piece {
  readonly name: string;
  /** When to use it. */
  readonly use: string;
  /** All its variants. Dialogs open from buttons. */
  show(): ReactNode;
}
