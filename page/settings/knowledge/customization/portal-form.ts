/*
 * Turns stored branding into a complete form, merges the template lists and works out the look
 * that is saved along with the form. The functions are pure: the caller passes in the session data
 * they need.
 */
import type { ExportTemplate } from '#model/account/template';
import type { KbBranding, KbLook } from '#model/knowledge/records';
import type { SessionData } from '#page/session/session';

export const FALLBACK_COLOR = '#3B82F6';

export type PortalForm = Required<
  Pick<
    KbBranding,
    | 'kbTitle'
    | 'kbFavicon'
    | 'isPrivate'
    | 'hideAiAssistant'
    | 'layoutMode'
    | 'defaultTheme'
    | 'kbTemplateId'
  >
>;

type Designs = Pick<SessionData, 'userDocument' | 'templates' | 'sharedTemplates'>;

/**
 * Only null and undefined give way to a default, so a stored false or an empty title is kept.
 */
export function formOf(branding: KbBranding = {}): PortalForm {
  return {
    kbTitle: branding.kbTitle ?? '',
    kbFavicon: branding.kbFavicon ?? null,
    isPrivate: branding.isPrivate ?? false,
    hideAiAssistant: branding.hideAiAssistant ?? false,
    layoutMode: branding.layoutMode ?? 'portal',
    defaultTheme: branding.defaultTheme ?? 'light',
    kbTemplateId: branding.kbTemplateId ?? null,
  };
}

/** The user's own templates, then the shared ones; none twice. */
export function templateList(
  own: readonly ExportTemplate[],
  shared: readonly ExportTemplate[],
): ExportTemplate[] {
  // The shared copy wins for an id in both lists: own a and b with shared b and c give a, then the
  // shared b and c.
  return [...own.filter(({ id }) => !shared.some((other) => other.id === id)), ...shared];
}

/** The look that is saved with the form. A chosen template that has gone gives none, so the stored one stays. */
export function lookFor(templateId: string | null, designs: Designs): KbLook {
  // Without a template id, the user's active template counts if it is among their own; otherwise
  // the user's own logo, colour and name are taken.
  const { userDocument: user, templates, sharedTemplates } = designs;
  const template = templateId
    ? templateList(templates, sharedTemplates).find(({ id }) => id === templateId)
    : templates.find(({ id }) => id === user?.activeTemplateId);
  if (template)
    return { logo: template.logo, primaryColor: template.primaryColor, name: template.name };
  if (templateId) return {};
  return {
    logo: user?.logo ?? null,
    primaryColor: user?.primaryColor || FALLBACK_COLOR,
    name: user?.name ?? '',
  };
}
