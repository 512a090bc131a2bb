import type { ExportTemplate } from './template';
import {
  createDefaultSettings,
  DEFAULT_PRIMARY_COLOR,
  defaultMusicPreferences,
  type MusicPreferences,
  type UserDocument,
} from './user';

/** A user's settings with the active export template's layout, logo and colours applied. */
export interface EffectiveSettings extends UserDocument {
  /** The colour of exported documents; `primaryColor` is the colour of the UI. */
  readonly documentPrimaryColor: string;
  readonly musicPreferences: MusicPreferences;
}

/**
 * An active template fully replaces layout, logo and colour, so a template without a logo hides the
 * user's. A deleted template is ignored.
 */
export function effectiveSettings(
  user: UserDocument,
  templates: readonly ExportTemplate[],
  sharedTemplates: readonly ExportTemplate[],
): EffectiveSettings {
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

/** The settings used while signed out. */
export const defaultSettingsForLoggedOutUser: UserDocument = {
  ...guest,
  role: 'user',
  registeredAt: undefined,
  layoutSettings: {
    ...guest.layoutSettings,
    coverPage: { ...cover, logoMaxWidth: 60 },
  },
};
