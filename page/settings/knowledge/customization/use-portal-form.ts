import { useState } from 'react';
import { shallow } from 'zustand/shallow';
import type { KbBranding } from '#model/knowledge/records';
import { pictureSize } from '#page/drawing/pictures';
import { failureText } from '#page/knowledge/failure-text';
import { saveKBConfiguration } from '#page/outside/cloud/knowledge/branding';
import { currentSession } from '#page/session/session';
import { showAlert, showModal } from '#page/ui/overlays/modals';
import { plain } from '#page/ui/text/message';
import { currentTranslation } from '#page/ui/text/translation';
import type { KnowledgeBase } from '../use-kb-data';
import { formOf, lookFor, type PortalForm } from './portal-form';

export interface PortalFormControls {
  readonly form: PortalForm;
  readonly isSaving: boolean;
  readonly change: (fields: Partial<PortalForm>) => void;
  readonly handleFaviconUpload: (file: File) => Promise<void>;
  readonly handleSaveConfiguration: () => Promise<void>;
}

/** The form shows the loaded settings, also after a reload, unless it has unsaved edits. */
export function usePortalForm(kb: KnowledgeBase): PortalFormControls {
  const saved = formOf(kb.branding);
  const [edited, setEdited] = useState<PortalForm>();
  const [isSaving, setSaving] = useState(false);
  if (edited && shallow(edited, saved)) setEdited(undefined);
  const form = edited ?? saved;

  function change(fields: Partial<PortalForm>) {
    setEdited((old) => ({ ...(old ?? saved), ...fields }));
  }
  async function store(fields: KbBranding) {
    await saveKBConfiguration(kb.tenantId, fields);
    kb.patch(({ branding }) => ({ branding: { ...branding, ...fields } }));
  }

  async function handleFaviconUpload(file: File) {
    try {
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
      await store({ ...form, ...lookFor(form.kbTemplateId, currentSession()) });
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
  return url.split('?')[0] === other?.split('?')[0];
}
