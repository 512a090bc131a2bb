import { likeSample, shownText } from '../stored-record';
import { mergeWithDefaults, type Change } from './fields';
import { DEFAULT_LAYOUT_SETTINGS, layoutSample, type LayoutSettings } from './layout';
import { DEFAULT_PRIMARY_COLOR } from './user';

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

const templateSample: Change<ExportTemplate> = {
  ...layoutSample,
  logo: '',
  primaryColor: '',
  createdAt: '',
  modifiedAt: '',
};

/** Reads a stored template, which may be an administrator's. `unreadable` replaces a name that is no text. */
export function readTemplate(
  id: string,
  stored: Readonly<Record<string, unknown>>,
  unreadable: string,
): ExportTemplate {
  const defaults: ExportTemplate = {
    ...DEFAULT_LAYOUT_SETTINGS,
    id,
    name: '',
    logo: null,
    primaryColor: DEFAULT_PRIMARY_COLOR,
    createdAt: '',
    modifiedAt: '',
  };
  const template = mergeWithDefaults(defaults, likeSample<ExportTemplate>(stored, templateSample));
  return { ...template, id, name: shownText(stored.name, unreadable) ?? '' };
}
