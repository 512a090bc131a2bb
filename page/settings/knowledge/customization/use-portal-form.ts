/*
 * Holds the state of the portal's settings form and saves it. The stored values are the loaded
 * branding with the live session branding on top, and useDraft adds the user's edits. Both ways of
 * saving go through store, which writes to the cloud, patches the loaded data and then marks the
 * fields as saved. If the write throws, the last two steps are skipped and the edits remain.
 */
import { useState } from 'react';
import type { KbLook } from '#model/knowledge/records';
import { pictureSize } from '#page/drawing/pictures';
import { failureText } from '#page/knowledge/failure-text';
import { showQueued } from '#page/knowledge/show-queued';
import { saveKBConfiguration } from '#page/outside/cloud/knowledge/branding';
import { currentSession, useSession } from '#page/session/session';
import { isQueued } from '#page/session/settings';
import { showAlert, showModal } from '#page/ui/overlays/modals';
import { plain } from '#page/ui/text/message';
import { currentTranslation } from '#page/ui/text/translation';
import { useDraft } from '../../drafts';
import type { KnowledgeBase } from '../use-kb-data';
import { formOf, lookFor, type PortalForm } from './portal-form';

export interface PortalFormControls {
  readonly form: PortalForm;
  readonly isSaving: boolean;
  readonly change: (fields: Partial<PortalForm>) => void;
  readonly handleFaviconUpload: (file: File) => Promise<void>;
  readonly handleSaveConfiguration: () => Promise<void>;
}

/** The form shows the loaded settings, with the fields that the user has edited and not saved. */
export function usePortalForm(kb: KnowledgeBase): PortalFormControls {
  // Others may change the settings while this form is open.
  const live = useSession((session) => session.kbBranding);
  const stored = formOf({ ...kb.branding, ...live });
  const { form, edits, change, markSaved } = useDraft(`portal ${kb.tenantId}`, stored);
  const [isSaving, setSaving] = useState(false);

  // Marks only the given fields as saved, so storing a favicon by itself leaves the other edits
  // pending. The look is written and patched in too, but is not part of the form. Resolves to
  // whether the write was queued.
  async function store(fields: Partial<PortalForm>, look?: KbLook) {
    const saved = { ...fields, ...look };
    const queued = await isQueued(saveKBConfiguration(kb.tenantId, saved));
    kb.patch(({ branding }) => ({ branding: { ...branding, ...saved } }));
    markSaved(fields);
    return queued;
  }

  async function handleFaviconUpload(file: File) {
    try {
      // Only tests that the file can be read as a picture; the size is not used.
      await pictureSize(file);
    } catch {
      return showAlert(currentTranslation().t('settings.layout.templates.errorImage'));
    }
    try {
      const { uploadKBAsset } = await import('#page/outside/cloud/knowledge/files');
      const kbFavicon = await uploadKBAsset(kb.tenantId, file, 'favicon');
      change({ kbFavicon });
      // Replacing a file invalidates its URL, which would leave the portal without a favicon.
      if (isSameFile(kbFavicon, currentSession().kbBranding?.kbFavicon)) await store({ kbFavicon });
    } catch (cause) {
      showAlert(`Favicon upload failed: ${failureText(cause)}`);
    }
  }

  async function handleSaveConfiguration() {
    setSaving(true);
    try {
      // Sends the edits and not the whole form, so fields that others have changed meanwhile are
      // not overwritten with the values shown here.
      if (await store(edits, lookFor(form.kbTemplateId, currentSession()))) return showQueued();
      const text = 'La configuración de la Knowledge Base se ha guardado correctamente.';
      showModal({ type: 'success', title: 'Guardado', message: plain(text) });
    } catch (cause) {
      const text = `No se pudo guardar la configuración: ${failureText(cause)}`;
      showModal({ type: 'error', title: 'Error', message: plain(text) });
    } finally {
      setSaving(false);
    }
  }
  return { form, isSaving, change, handleFaviconUpload, handleSaveConfiguration };
}

/** Download URLs of one file differ only in the token of their query. */
function isSameFile(url: string, other: string | null | undefined): boolean {
  // For example, "icon?token=1" and "icon?token=2" are the same file. Without a stored favicon the
  // right side is undefined, which matches no URL.
  return url.split('?')[0] === other?.split('?')[0];
}
