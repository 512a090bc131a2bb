import type { LayoutSettings } from './layout';

/** A named layout with its own logo and colour. It belongs to one user; an administrator may share it. */
export interface ExportTemplate extends LayoutSettings {
  readonly id: string;
  readonly name: string;
  /** A data URL. */
  readonly logo: string | null;
  /** The colour of documents. */
  readonly primaryColor: string;
  /** Whether it colours the program too; only `false` says no. */
  readonly applyPrimaryColorToApp?: boolean;
  readonly createdAt: string;
  readonly modifiedAt: string;
  /** The users that this administrator created may use it. */
  readonly isShared?: boolean;
  /** The users that this administrator creates from now on begin with it. */
  readonly isGlobalDefault?: boolean;
}
