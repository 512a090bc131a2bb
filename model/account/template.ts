import type { LayoutSettings } from './layout';

/** A named layout with its own logo and colour. It belongs to one user; an administrator may share it. */
export interface ExportTemplate extends LayoutSettings {
  readonly id: string;
  readonly name: string;
  /** A data URL. */
  readonly logo: string | null;
  /** The colour of documents. */
  readonly primaryColor: string;
  /** Whether the colour also applies to the UI. Defaults to true. */
  readonly applyPrimaryColorToApp?: boolean;
  readonly createdAt: string;
  readonly modifiedAt: string;
  /** Available to the users that this administrator created. */
  readonly isShared?: boolean;
  /** The initial template of users that this administrator creates. */
  readonly isGlobalDefault?: boolean;
}
