/** The portal assistant's part of the branding document, as a form edits it. */
import { removeUndefined } from '../account/fields';
import type { AssistantButtonConfig, KbBranding, KbTheme } from '../knowledge/records';

/**
 * Flattens the nested button settings beside the plain texts. An optional setting becomes a
 * required field here, so a form has a value to show for all but the theme.
 */
export interface AssistantForm {
  readonly chatWindowTitle: string;
  readonly welcomeMessage: string;
  readonly noAnswerText: string;
  readonly noAnswerButtonText: string;
  readonly noResultContactUrl: string;
  readonly buttonIcon: NonNullable<AssistantButtonConfig['icon']>;
  readonly buttonShape: NonNullable<AssistantButtonConfig['shape']>;
  readonly buttonText: string;
  /** Undefined until it is chosen. */
  readonly assistantTheme: KbTheme | undefined;
}

export const MAX_BUTTON_TEXT_LENGTH = 20;

/**
 * There is no `g` flag, so repeated `test` calls keep no position between them.
 */
const CONTACT_SCHEME = /^(https?:\/\/|mailto:)/i;

/**
 * Only null and undefined give way to a default, so a text stored as '' stays ''.
 */
export function assistantFormOf(branding: KbBranding = {}): AssistantForm {
  return {
    chatWindowTitle: branding.chatWindowTitle ?? '',
    welcomeMessage: branding.welcomeMessage ?? '',
    noAnswerText: branding.noAnswerText ?? '',
    noAnswerButtonText: branding.noAnswerButtonText ?? '',
    noResultContactUrl: branding.noResultContactUrl ?? '',
    buttonIcon: branding.assistantButtonConfig?.icon ?? 'robot',
    buttonShape: branding.assistantButtonConfig?.shape ?? 'circle',
    buttonText: branding.assistantButtonConfig?.text ?? '',
    assistantTheme: branding.assistantTheme,
  };
}

/** The fields to merge into the branding document. */
export function brandingOf(edits: Partial<AssistantForm>): KbBranding {
  // These four need conversion; the rest have the same names in the branding document.
  const { buttonIcon, buttonShape, buttonText, noResultContactUrl, ...rest } = edits;
  const button = removeUndefined({ icon: buttonIcon, shape: buttonShape, text: buttonText });
  const contact = noResultContactUrl?.trim();
  return removeUndefined({
    ...rest,
    noResultContactUrl: !contact || CONTACT_SCHEME.test(contact) ? contact : `https://${contact}`,
    // An empty object would replace the stored one.
    assistantButtonConfig: Object.keys(button).length ? button : undefined,
  });
}
