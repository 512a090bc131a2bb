import { useState } from 'react';
import { type AssistantForm, assistantFormOf, brandingOf } from '#model/assistant/configuration';
import type { KbBranding } from '#model/knowledge/records';
import { failureText } from '#page/knowledge/failure-text';
import { saveKBConfiguration } from '#page/outside/cloud/knowledge/branding';
import { showModal } from '#page/ui/overlays/modals';
import { plain } from '#page/ui/text/message';
import { useTranslation } from '#page/ui/text/translation';

export interface AssistantFormControls {
  readonly form: AssistantForm;
  readonly isSaving: boolean;
  readonly change: (fields: Partial<AssistantForm>) => void;
  readonly save: () => Promise<void>;
}

/** The form shows the loaded settings. A reload replaces them, except for the fields with unsaved edits. */
export function useAssistantForm(
  tenantId: string,
  branding: KbBranding | undefined,
): AssistantFormControls {
  const { t } = useTranslation();
  const [edits, setEdits] = useState<Partial<AssistantForm>>({});
  const [savedEdits, setSavedEdits] = useState(edits);
  const [isSaving, setSaving] = useState(false);
  const [loaded, setLoaded] = useState(branding);
  if (loaded !== branding) {
    setLoaded(branding);
    if (edits === savedEdits) setEdits({});
  }
  const form = { ...assistantFormOf(branding), ...edits };

  async function save() {
    setSaving(true);
    try {
      await saveKBConfiguration(tenantId, brandingOf(form));
      setSavedEdits(edits);
      showModal({
        type: 'success',
        title: t('aiAssistant.settings.saveSuccessTitle'),
        message: plain(t('aiAssistant.settings.saveSuccessMessage')),
      });
    } catch (cause) {
      showModal({
        type: 'error',
        title: t('aiAssistant.settings.saveErrorTitle'),
        message: plain(t('aiAssistant.settings.saveErrorMessage', failureText(cause))),
      });
    } finally {
      setSaving(false);
    }
  }
  return { form, isSaving, save, change: (fields) => setEdits((old) => ({ ...old, ...fields })) };
}
