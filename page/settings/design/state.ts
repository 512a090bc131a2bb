import { create } from 'zustand';
import type { ExportTemplate } from '#model/account/template';
import type { Session } from '#page/session/session';

export type LayoutTab = 'cover' | 'content';

export type SectionId =
  | `cover-${'logo' | 'title' | 'description' | 'background'}`
  | `content-${'images' | 'header' | 'footer' | 'background'}`;

/** Lasts while the settings screen is open, whichever tab it shows. */
export interface DesignerState {
  /** The template being edited. It is not refreshed from the cloud. */
  readonly workingCopy: ExportTemplate | undefined;
  readonly layoutTab: LayoutTab;
  readonly saveState: 'idle' | 'saving' | 'saved';
  /** The section of the form that a click on the preview points at. A new object for each click. */
  readonly highlight: { readonly section: SectionId } | undefined;
  /** The width of the form beside the preview, in pixels. */
  readonly formWidth: number;
}

export const useDesigner = create<DesignerState>(() => ({
  workingCopy: undefined,
  layoutTab: 'cover',
  saveState: 'idle',
  highlight: undefined,
  formWidth: 450,
}));

export function setLayoutTab(layoutTab: LayoutTab): void {
  useDesigner.setState({ layoutTab });
}

/** Whether the template is one that the user's administrator shares. */
export function isReadOnly(template: ExportTemplate, session: Session): boolean {
  const isListed = session.sharedTemplates.some(({ id }) => id === template.id);
  return isListed || Boolean(template.isShared && session.userSettings.createdBy);
}
