import { DEFAULT_LAYOUT_SETTINGS } from '#model/account/layout';
import type { ExportTemplate } from '#model/account/template';

/** A template with the default layout, whose name is its id. */
export function sampleTemplate(id: string, changes: Partial<ExportTemplate> = {}): ExportTemplate {
  const createdAt = '2026-01-01T10:00:00.000Z';
  const look = { ...DEFAULT_LAYOUT_SETTINGS, logo: null, primaryColor: '#0f766e' };
  return { ...look, id, name: id, createdAt, modifiedAt: createdAt, ...changes };
}
