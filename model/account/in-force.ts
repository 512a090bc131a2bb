import type { ExportTemplate } from './template';
import {
  createDefaultSettings,
  DEFAULT_PRIMARY_COLOR,
  defaultMusicPreferences,
  type MusicPreferences,
  type UserDocument,
} from './user';

/** A person's settings, with layout, logo and colours as the active export template gives them. */
export interface SettingsInForce extends UserDocument {
  /** The colour of exported documents; `primaryColor` is that of the program's screens. */
  readonly documentPrimaryColor: string;
  readonly musicPreferences: MusicPreferences;
}

/**
 * An active template takes the place of layout, logo and colour whole: an empty logo of the template hides the
 * person's own. A template that is no longer there counts as none.
 */
export function settingsInForce(
  user: UserDocument,
  templates: readonly ExportTemplate[],
  sharedTemplates: readonly ExportTemplate[],
): SettingsInForce {
  const { musicPreferences = defaultMusicPreferences } = user;
  const template = activeTemplate(user.activeTemplateId, templates, sharedTemplates);
  if (!template) return { ...user, musicPreferences, documentPrimaryColor: user.primaryColor };
  const { logo, primaryColor, applyPrimaryColorToApp } = template;
  return {
    ...user,
    musicPreferences,
    layoutSettings: template,
    logo,
    primaryColor: applyPrimaryColorToApp === false ? DEFAULT_PRIMARY_COLOR : primaryColor,
    documentPrimaryColor: primaryColor,
  };
}

function activeTemplate(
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

const { hideLogo: _hideLogo, logoAlignment: _alignment, ...cover } = guest.layoutSettings.coverPage;

/** What holds while nobody is signed in. */
export const defaultSettingsForLoggedOutUser: UserDocument = {
  ...guest,
  role: 'user',
  registeredAt: undefined,
  layoutSettings: {
    ...guest.layoutSettings,
    coverPage: { ...cover, logoMaxWidth: 60 },
  },
};
