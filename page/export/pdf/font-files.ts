/** The fonts ship with the program. Each is read when a document first needs it. */
import arabicUrl from '@expo-google-fonts/noto-sans-arabic/400Regular/NotoSansArabic_400Regular.ttf?url';
import japaneseUrl from '@expo-google-fonts/noto-sans-jp/400Regular/NotoSansJP_400Regular.ttf?url';
import koreanUrl from '@expo-google-fonts/noto-sans-kr/400Regular/NotoSansKR_400Regular.ttf?url';
import chineseUrl from '@expo-google-fonts/noto-sans-sc/400Regular/NotoSansSC_400Regular.ttf?url';
import regularUrl from '@expo-google-fonts/roboto/400Regular/Roboto_400Regular.ttf?url';
import italicUrl from '@expo-google-fonts/roboto/400Regular_Italic/Roboto_400Regular_Italic.ttf?url';
import boldUrl from '@expo-google-fonts/roboto/700Bold/Roboto_700Bold.ttf?url';
import type { PdfFonts, ScriptFont } from './content';

interface ScriptSource {
  readonly family: ScriptFont['family'];
  readonly url: string;
  readonly languages: readonly string[];
  /** Text that shows that the font is needed. */
  readonly script: RegExp;
}

/** Japanese comes before Chinese, since it is written in Chinese characters too. */
const sources: readonly ScriptSource[] = [
  {
    family: 'NotoSansJP',
    url: japaneseUrl,
    languages: ['ja-JP'],
    script: /[\p{Script=Hiragana}\p{Script=Katakana}]/u,
  },
  {
    family: 'NotoSansSC',
    url: chineseUrl,
    languages: ['zh-CN', 'zh-TW'],
    script: /\p{Script=Han}/u,
  },
  {
    family: 'NotoSansKR',
    url: koreanUrl,
    languages: ['ko-KR'],
    script: /\p{Script=Hangul}/u,
  },
  {
    family: 'NotoSansArabic',
    url: arabicUrl,
    languages: ['ar-SA', 'ar-AE', 'ar-EG'],
    script: /\p{Script=Arabic}/u,
  },
];

const cache = new Map<string, Blob>();

/**
 * Never fails: the document is written without a family that cannot be read, and the next one tries again.
 * @param text all that the document says
 */
export async function loadFonts(language: string, text: string): Promise<PdfFonts> {
  const own = sources.find(({ languages }) => languages.includes(language));
  const foreign = sources.filter((source) => source !== own && source.script.test(text));
  const [roboto, script, ...foreignScripts] = await Promise.all([
    loadRoboto(),
    own && loadScriptFont(own),
    ...foreign.map(loadScriptFont),
  ]);
  return { roboto, script, foreignScripts: foreignScripts.filter((font) => font !== undefined) };
}

async function loadRoboto(): Promise<PdfFonts['roboto']> {
  try {
    return {
      normal: await downloadFont(regularUrl),
      bold: await downloadFont(boldUrl),
      italic: await downloadFont(italicUrl),
    };
  } catch (error) {
    console.error('Failed to load Roboto font:', error);
    return undefined;
  }
}

async function loadScriptFont({ family, url }: ScriptSource): Promise<ScriptFont | undefined> {
  try {
    return { family, file: await downloadFont(url) };
  } catch (error) {
    console.error(`Failed to load ${family} font:`, error);
    return undefined;
  }
}

async function downloadFont(url: string): Promise<Blob> {
  const cached = cache.get(url);
  if (cached) return cached;
  const response = await fetch(url);
  if (!response.ok) throw new Error(`HTTP ${response.status}`);
  const file = await response.blob();
  cache.set(url, file);
  return file;
}
