/** Which template is being edited, and the edits to it. */
import type { CoverPage } from '#model/account/layout';
import type { ExportTemplate } from '#model/account/template';
import { fitLogo } from '#page/drawing/template-images';
import { findTemplate } from '#page/export/template-values';
import { currentSession, onSessionChange } from '#page/session/session';
import { showAlert } from '#page/ui/overlays/modals';
import { currentTranslation } from '#page/ui/text/translation';
import { draftOf, forgetFailures, saveNow, scheduleSave } from './autosave';
import { isReadOnly, useDesigner } from './state';

const MAX_LOGO_FILE_BYTES = 800 * 1024;

/** Templates that the live list may still hold, but that no edit may bring back. */
export const deletedIds = new Set<string>();

/** Starts on the given template, or else the active one. Returns the function that saves and closes. */
export function openDesigner(templateId?: string): () => void {
  useDesigner.setState(useDesigner.getInitialState(), true);
  forgetFailures();
  const chooseIfEmpty = (id: string | null | undefined) => {
    if (id && !useDesigner.getState().workingCopy) chooseTemplate(id);
  };
  chooseIfEmpty(templateId);
  chooseIfEmpty(currentSession().userSettings.activeTemplateId);
  const unsubscribe = onSessionChange(({ userSettings }) =>
    chooseIfEmpty(userSettings.activeTemplateId),
  );
  return () => {
    unsubscribe();
    setWorkingCopy(undefined);
  };
}

export function chooseTemplate(id: string): void {
  const template = storedTemplate(id);
  if (template) setWorkingCopy(template);
}

export function setWorkingCopy(workingCopy: ExportTemplate | undefined): void {
  saveNow();
  useDesigner.setState({ workingCopy });
}

/**
 * Changes the latest state of a template. It is named by id because a file may finish loading after another
 * template was chosen.
 */
export function editTemplate(
  id: string,
  change: Partial<ExportTemplate> | ((template: ExportTemplate) => Partial<ExportTemplate>),
): void {
  const { workingCopy } = useDesigner.getState();
  const isOpen = workingCopy?.id === id;
  const template = isOpen ? workingCopy : storedTemplate(id);
  if (!template || isReadOnly(template, currentSession())) return;
  const edited = { ...template, ...(typeof change === 'function' ? change(template) : change) };
  if (isOpen) useDesigner.setState({ workingCopy: edited });
  scheduleSave(edited, template);
}

export function editCover(id: string, change: Partial<CoverPage>): void {
  editTemplate(id, ({ coverPage }) => ({ coverPage: { ...coverPage, ...change } }));
}

export async function uploadLogo(id: string, file: Blob): Promise<void> {
  const { t } = currentTranslation();
  if (file.size > MAX_LOGO_FILE_BYTES)
    return showAlert(t('settings.layout.templates.errorFileSize'));
  try {
    editTemplate(id, { logo: await fitLogo(file) });
  } catch (error) {
    console.warn('The logo could not be read:', error);
    showAlert(t('settings.layout.templates.errorImage'));
  }
}

function storedTemplate(id: string): ExportTemplate | undefined {
  if (deletedIds.has(id)) return undefined;
  return draftOf(id) ?? findTemplate(currentSession(), id);
}
