/** The voices of the speech service. */
export type VoiceGender = 'female' | 'male';

export interface VoiceOption {
  /**
   * Its locale can differ from the catalogue's key: 'es-US-Neural2-A' is listed under 'es-MX'.
   */
  readonly id: string;
  /**
   * For display only. It is not unique, as 'Mariana' occurs under both 'es-MX' and 'pt-PT'.
   */
  readonly label: string;
  readonly gender: VoiceGender;
  /** Equal to `id`. */
  readonly voiceName: string;
  /** "Neural2", "Wavenet" or "Standard". */
  readonly tier: string;
}

type LabelsById = Readonly<Record<string, string>>;

/** The order matters: a language falls back to its first locale, and the first voice of a gender is its default. */
const VOICE_CATALOG = {
  'es-ES': voices(
    { 'es-ES-Wavenet-C': 'Lucía' },
    { 'es-ES-Neural2-B': 'Pablo', 'es-ES-Neural2-F': 'Diego' },
  ),
  'es-MX': voices(
    { 'es-US-Neural2-A': 'Valentina', 'es-US-Wavenet-A': 'Mariana' },
    { 'es-US-Neural2-B': 'Carlos', 'es-US-Neural2-C': 'Miguel' },
  ),
  'en-US': voices(
    {
      'en-US-Neural2-C': 'Sarah',
      'en-US-Neural2-E': 'Emma',
      'en-US-Neural2-F': 'Olivia',
      'en-US-Neural2-H': 'Ava',
    },
    {
      'en-US-Neural2-D': 'James',
      'en-US-Neural2-A': 'William',
      'en-US-Neural2-I': 'Liam',
      'en-US-Neural2-J': 'Noah',
    },
  ),
  'en-GB': voices(
    { 'en-GB-Neural2-A': 'Charlotte', 'en-GB-Neural2-C': 'Amelia', 'en-GB-Neural2-F': 'Emily' },
    { 'en-GB-Neural2-B': 'Oliver', 'en-GB-Neural2-D': 'George' },
  ),
  'fr-FR': voices(
    { 'fr-FR-Neural2-A': 'Marie', 'fr-FR-Neural2-C': 'Camille', 'fr-FR-Neural2-E': 'Léa' },
    { 'fr-FR-Neural2-B': 'Louis', 'fr-FR-Neural2-D': 'Hugo' },
  ),
  'de-DE': voices(
    { 'de-DE-Neural2-A': 'Anna', 'de-DE-Neural2-C': 'Lena', 'de-DE-Neural2-F': 'Mia' },
    { 'de-DE-Neural2-B': 'Felix', 'de-DE-Neural2-D': 'Jonas' },
  ),
  'it-IT': voices(
    { 'it-IT-Neural2-B': 'Giulia', 'it-IT-Wavenet-A': 'Francesca', 'it-IT-Wavenet-B': 'Sara' },
    { 'it-IT-Neural2-A': 'Marco', 'it-IT-Neural2-C': 'Matteo', 'it-IT-Wavenet-C': 'Luca' },
  ),
  'pt-BR': voices(
    { 'pt-BR-Neural2-A': 'Ana', 'pt-BR-Neural2-C': 'Beatriz', 'pt-BR-Wavenet-A': 'Larissa' },
    { 'pt-BR-Neural2-B': 'Gabriel', 'pt-BR-Wavenet-B': 'Lucas' },
  ),
  'pt-PT': voices(
    { 'pt-PT-Standard-A': 'Inês', 'pt-PT-Standard-C': 'Mariana' },
    { 'pt-PT-Standard-B': 'Tiago', 'pt-PT-Standard-D': 'Diogo' },
  ),
  'ja-JP': voices(
    { 'ja-JP-Neural2-B': 'Sakura', 'ja-JP-Wavenet-A': 'Hana', 'ja-JP-Wavenet-B': 'Yuki' },
    { 'ja-JP-Neural2-C': 'Haruto', 'ja-JP-Neural2-D': 'Riku' },
  ),
  'ko-KR': voices(
    { 'ko-KR-Neural2-A': 'Seo-yun', 'ko-KR-Neural2-B': 'Ji-woo' },
    { 'ko-KR-Neural2-C': 'Min-jun', 'ko-KR-Wavenet-C': 'Hyun' },
  ),
  'zh-CN': voices(
    { 'cmn-CN-Standard-A': '小芳', 'cmn-CN-Standard-D': '小雨' },
    { 'cmn-CN-Standard-B': '小明', 'cmn-CN-Standard-C': '小龙' },
  ),
};

type VoiceLocale = keyof typeof VOICE_CATALOG;

/**
 * `Object.keys` keeps the order in which the catalogue is written, on which `closestLocale`
 * relies.
 */
const locales = Object.keys(VOICE_CATALOG) as VoiceLocale[];
const FALLBACK_LOCALE: VoiceLocale = 'es-ES';

/**
 * Computed once, when the module loads. The cast hides the `undefined` that `find` can return, so
 * a new locale needs at least one voice of each gender.
 */
const DEFAULT_VOICES = Object.fromEntries(
  locales.map((locale) => {
    const first = (gender: VoiceGender) =>
      VOICE_CATALOG[locale].find((voice) => voice.gender === gender)?.id;
    return [locale, { male: first('male'), female: first('female') }];
  }),
) as Readonly<Record<VoiceLocale, Readonly<Record<VoiceGender, string>>>>;

/**
 * Returns the catalogue's own array, not a copy.
 */
export function getVoicesForLanguage(languageCode: string): readonly VoiceOption[] {
  return VOICE_CATALOG[closestLocale(languageCode)];
}

/**
 * For example, 'fr' leads to 'fr-FR', whose first female voice is 'fr-FR-Neural2-A'.
 */
export function getDefaultVoice(languageCode: string, gender: VoiceGender = 'female'): string {
  return DEFAULT_VOICES[closestLocale(languageCode)][gender];
}

/**
 * Tries the exact code, then the first locale of the same language, then the fallback. So 'en-AU'
 * becomes 'en-US', which stands before 'en-GB', and 'nl-NL' becomes 'es-ES'. Case counts: 'en-gb'
 * is no exact match and becomes 'en-US' too.
 */
function closestLocale(languageCode: string): VoiceLocale {
  const [language] = languageCode.split('-');
  // The hyphen in the prefix makes the whole language match, so that 'e' finds neither 'es-ES' nor
  // 'en-US'.
  return (
    locales.find((locale) => locale === languageCode) ??
    locales.find((locale) => locale.startsWith(`${language}-`)) ??
    FALLBACK_LOCALE
  );
}

/**
 * Has to stay a function declaration: the catalogue calls it further up while the module loads,
 * where a `const` would not be initialized yet.
 */
function voices(female: LabelsById, male: LabelsById): readonly VoiceOption[] {
  const options = (labels: LabelsById, gender: VoiceGender) =>
    Object.entries(labels).map(([id, label]) => {
      // The third part of the id: 'cmn-CN-Standard-A' gives 'Standard'.
      const [, , tier = ''] = id.split('-');
      return { id, label, gender, voiceName: id, tier };
    });
  // Female voices come first, so a list begins with the voice that `getDefaultVoice` returns when
  // no gender is given.
  return [...options(female, 'female'), ...options(male, 'male')];
}
