import type { LayoutSettings } from './layout';
import type { ExportTemplate } from './template';
import {
  createDefaultSettings,
  DEFAULT_PRIMARY_COLOR,
  defaultMusicPreferences,
  type UserDocument,
} from './user';

/** What the active export template, or else the person's own settings, make of the look. */
export interface LookInForce {
  readonly layoutSettings: LayoutSettings;
  readonly logo: string | null;
  /** The colour of the program's screens. */
  readonly primaryColor: string;
  /** The colour of exported documents. */
  readonly documentPrimaryColor: string;
}

export type SettingsInForce = UserDocument & LookInForce;

/**
 * An active template takes the place of layout, logo and colour whole: an empty logo of the template hides the
 * person's own. A template that is no longer there counts as none.
 */
export function settingsInForce(
  user: UserDocument,
  templates: readonly ExportTemplate[],
  sharedTemplates: readonly ExportTemplate[],
): SettingsInForce {
  const template = activeTemplate(user.activeTemplateId, templates, sharedTemplates);
  if (!template) return { ...user, documentPrimaryColor: user.primaryColor };
  const { logo, primaryColor, applyPrimaryColorToApp } = template;
  return {
    ...user,
    layoutSettings: template,
    logo,
    primaryColor: applyPrimaryColorToApp === false ? DEFAULT_PRIMARY_COLOR : primaryColor,
    documentPrimaryColor: primaryColor,
  };
}

export function activeTemplate(
  id: string | null,
  templates: readonly ExportTemplate[],
  sharedTemplates: readonly ExportTemplate[],
): ExportTemplate | undefined {
  if (!id) return undefined;
  return [...templates, ...sharedTemplates].find((template) => template.id === id);
}

const guest = createDefaultSettings(
  { id: 'logged-out', email: '', name: 'Guest' },
  { now: new Date(0), locale: undefined },
);

/** What holds while nobody is signed in. */
export const defaultSettingsForLoggedOutUser: UserDocument = {
  ...guest,
  role: 'user',
  registeredAt: undefined,
  musicPreferences: defaultMusicPreferences,
  layoutSettings: {
    ...guest.layoutSettings,
    coverPage: { ...guest.layoutSettings.coverPage, logoMaxWidth: 60 },
  },
};
