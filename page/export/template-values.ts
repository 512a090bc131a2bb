import {
  DEFAULT_LAYOUT_SETTINGS,
  type LayoutSettings,
  mergeLayoutSettings,
} from '#model/account/layout';
import type { ExportTemplate } from '#model/account/template';
import { DEFAULT_PRIMARY_COLOR } from '#model/account/user';
import type { Session } from '#page/session/session';
import type { ExportOptions, ExportValues } from './contract';

/** Looks among the user's own templates first, then among the shared ones. */
export function findTemplate(
  { templates, sharedTemplates }: Session,
  id: string | null | undefined,
): ExportTemplate | undefined {
  return id ? [...templates, ...sharedTemplates].find((template) => template.id === id) : undefined;
}

/** Templates are used as stored, and an older one may lack fields. */
export function completeLayout(
  layout: LayoutSettings,
  defaults = DEFAULT_LAYOUT_SETTINGS,
): LayoutSettings {
  return { ...layout, ...mergeLayoutSettings(layout, defaults) };
}

/** A template that has been deleted counts as no choice: the active one applies. */
export function resolveExportValues(
  session: Session,
  templateId: ExportOptions['exportTemplateId'],
): ExportValues {
  const { logo, primaryColor, documentPrimaryColor, layoutSettings } = session.userSettings;
  if (templateId === null) return { logo, primaryColor, layoutSettings: DEFAULT_LAYOUT_SETTINGS };
  const template = findTemplate(session, templateId);
  return {
    logo: template ? template.logo : logo,
    primaryColor:
      (template ? template.primaryColor : documentPrimaryColor) || DEFAULT_PRIMARY_COLOR,
    layoutSettings: completeLayout(template ?? layoutSettings),
  };
}
