/*
 * Keeps the typed SAML settings apart from the stored ones and sends them to the cloud. Saving and
 * switching share one path: the texts are trimmed and checked, then sent, and only an explicit
 * success calls `onSettingsUpdated`. The two differ in their feedback, as a save shows a busy
 * state and a passing success message, while the switch moves at once and goes back on failure.
 */
import { useEffect, useState } from 'react';
import type { SamlSettings } from '#model/account/single-sign-on';
import type { SamlConfig } from '#model/account/user';
import { configureSamlProvider } from '#page/outside/cloud/accounts/single-sign-on';
import { useTranslation } from '#page/ui/text/translation';

const SUCCESS_MS = 4000;

/** The state and actions of the single sign-on form. */
export function useSsoForm(stored: SamlConfig | undefined, onSettingsUpdated: () => void) {
  const { t } = useTranslation();
  const [values, setValues] = useState(() => valuesOf(stored));
  const [isSaving, setSaving] = useState(false);
  const [isSaved, setSaved] = useState(false);
  const [error, setError] = useState<string>();

  // Compared by content: any change of the user's document delivers a new copy, which must not discard edits.
  const storedText = JSON.stringify(valuesOf(stored));
  const [loadedText, setLoadedText] = useState(storedText);
  // Setting state while rendering makes React render again at once, before the old values are
  // shown. Storing the new text ends the loop, as the comparison is then equal. Without a stored
  // configuration nothing is replaced, so a first entry is not wiped.
  if (stored && storedText !== loadedText) {
    setLoadedText(storedText);
    setValues(valuesOf(stored));
  }

  // The cleanup also runs when a new save resets `isSaved`, so an old timer cannot cut the next
  // message short.
  useEffect(() => {
    if (!isSaved) return undefined;
    const timer = setTimeout(() => setSaved(false), SUCCESS_MS);
    return () => clearTimeout(timer);
  }, [isSaved]);

  function edit(change: Partial<SamlSettings>) {
    // Builds on the latest values, not those of the render: the switch calls this again after
    // waiting, and text typed meanwhile must stay.
    setValues((before) => ({ ...before, ...change }));
  }

  /** Returns whether the settings were stored; if not, the error says why. */
  async function submit(enabled: boolean, logLabel: string): Promise<boolean> {
    // Only the request gets the trimmed texts, the fields keep what was typed. A field of blanks
    // becomes empty here and is refused before any call.
    const texts = trimTexts(values);
    if (Object.values(texts).includes('')) {
      setError(t('sso.error.missingFields'));
      return false;
    }
    try {
      const answer = await configureSamlProvider({ ...texts, enabled });
      // Thrown inside the `try`, so that a null answer or one without success takes the same path
      // as a rejected call.
      if (answer?.success !== true) throw new Error(t('sso.error.saveFailed'));
    } catch (cause) {
      console.error(logLabel, cause);
      // Anything that is not an Error, or has an empty message, falls back to the general text.
      setError((cause instanceof Error && cause.message) || t('sso.error.saveFailed'));
      return false;
    }
    onSettingsUpdated();
    return true;
  }

  async function handleSave() {
    setError(undefined);
    setSaved(false);
    setSaving(true);
    setSaved(await submit(values.enabled, 'Error saving SSO configuration:'));
    setSaving(false);
  }

  async function handleToggleEnabled(enabled: boolean) {
    edit({ enabled });
    // `enabled` is passed on as an argument because `values` in this call still holds the state
    // from before the edit.
    if (!(await submit(enabled, 'Error toggling SSO:'))) edit({ enabled: !enabled });
  }

  return { values, isSaving, isSaved, error, edit, handleSave, handleToggleEnabled };
}

function valuesOf(stored: Partial<SamlConfig> | undefined): SamlSettings {
  return {
    emailDomain: stored?.emailDomain ?? '',
    entityId: stored?.entityId ?? '',
    ssoUrl: stored?.ssoUrl ?? '',
    certificate: stored?.certificate ?? '',
    enabled: stored?.enabled ?? false,
  };
}

function trimTexts(values: SamlSettings): Omit<SamlSettings, 'enabled'> {
  return {
    emailDomain: values.emailDomain.trim().toLowerCase(),
    entityId: values.entityId.trim(),
    ssoUrl: values.ssoUrl.trim(),
    certificate: values.certificate.trim(),
  };
}
