import { type Language, languageDefaults } from '#locales/languages';

export interface LanguageOption {
  readonly value: string;
  readonly label: string;
}

/** The languages that guides are written in and translated to, each under its own name. */
export const languageOptions: readonly LanguageOption[] = [
  { value: 'es-ES', label: 'Español (España)' },
  { value: 'ca-ES', label: 'Català' },
  { value: 'eu-ES', label: 'Euskera' },
  { value: 'gl-ES', label: 'Galego' },
  { value: 'es-MX', label: 'Español (México)' },
  { value: 'es-AR', label: 'Español (Argentina)' },
  { value: 'en-US', label: 'English (US)' },
  { value: 'en-GB', label: 'English (UK)' },
  { value: 'fr-FR', label: 'Français' },
  { value: 'de-DE', label: 'Deutsch' },
  { value: 'it-IT', label: 'Italiano' },
  { value: 'pt-BR', label: 'Português (Brasil)' },
  { value: 'pt-PT', label: 'Português (Portugal)' },
  { value: 'ja-JP', label: '日本語' },
  { value: 'zh-CN', label: '中文 (简体)' },
  { value: 'ko-KR', label: '한국어' },
  { value: 'ru-RU', label: 'Русский' },
  { value: 'ar-SA', label: 'العربية' },
  { value: 'sl-SI', label: 'Slovenščina' },
];

/** The language of a guide that names none. */
export const assumedGuideLanguage = 'es-ES';

/** The language of new guides until the user chooses another. */
export function defaultGuideLanguage(interfaceLanguage: Language): string {
  return languageDefaults[interfaceLanguage].guideLanguage;
}
