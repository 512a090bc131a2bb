/*
 * Builds the form of the assistant settings from three layers: the loaded branding, the live
 * branding of the session over it, and the user's unsaved edits on top. Saving sends the edits,
 * brings the loaded branding up to date, marks the edits as saved and reports the outcome in a
 * dialog.
 */
import { useState } from 'react';
import { type AssistantForm, assistantFormOf, brandingOf } from '#model/assistant/configuration';
import type { KbBranding } from '#model/knowledge/records';
import { failureText } from '#page/knowledge/failure-text';
import { showQueued } from '#page/knowledge/show-queued';
import { saveKBConfiguration } from '#page/outside/cloud/knowledge/branding';
import { useSession } from '#page/session/session';
import { isQueued } from '#page/session/settings';
import { showModal } from '#page/ui/overlays/modals';
import { plain } from '#page/ui/text/message';
import { useTranslation } from '#page/ui/text/translation';
import { useDraft } from '../drafts';

interface AssistantBranding {
  readonly tenantId: string;
  readonly branding: KbBranding | undefined;
  /** Changes the loaded settings without a reload. */
  readonly patchBranding: (fields: KbBranding) => void;
}

export interface AssistantFormControls {
  readonly form: AssistantForm;
  readonly isSaving: boolean;
  readonly change: (fields: Partial<AssistantForm>) => void;
  readonly save: () => Promise<void>;
}

/** The form shows the loaded settings, with the fields that the user has edited and not saved. */
export function useAssistantForm({
  tenantId,
  branding,
  patchBranding,
}: AssistantBranding): AssistantFormControls {
  const { t } = useTranslation();
  // Others may change the settings while this form is open.
  const live = useSession((session) => session.kbBranding);
  // The live fields come last and win over the loaded ones. Either side may be undefined, which
  // spreads to nothing.
  const stored = assistantFormOf({ ...branding, ...live });
  // The tenant is part of the key, which keeps the drafts of different tenants apart.
  const { form, edits, change, markSaved } = useDraft(`assistant ${tenantId}`, stored);
  const [isSaving, setSaving] = useState(false);

  async function save() {
    setSaving(true);
    try {
      // Sends the edited fields only. Sending the whole form would write older values over
      // settings that others have changed meanwhile.
      const queued = await isQueued(saveKBConfiguration(tenantId, brandingOf(edits)));
      // Done before the edits are marked as saved, so that the form finds the new values among the
      // stored ones when it falls back to them.
      patchBranding(brandingOf(form));
      // These are the edits as they were when the save began, the same ones that were sent.
      markSaved(edits);
      // A queued save has its own message in place of the success dialog. The finally block still
      // runs after this return.
      if (queued) return showQueued();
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
  return { form, isSaving, save, change };
}
