/** The fonts ship with the program. Each is read when a document first needs it. */
import arabicUrl from '@expo-google-fonts/noto-sans-arabic/400Regular/NotoSansArabic_400Regular.ttf?url';
import japaneseUrl from '@expo-google-fonts/noto-sans-jp/400Regular/NotoSansJP_400Regular.ttf?url';
import koreanUrl from '@expo-google-fonts/noto-sans-kr/400Regular/NotoSansKR_400Regular.ttf?url';
import chineseUrl from '@expo-google-fonts/noto-sans-sc/400Regular/NotoSansSC_400Regular.ttf?url';
import regularUrl from '@expo-google-fonts/roboto/400Regular/Roboto_400Regular.ttf?url';
import italicUrl from '@expo-google-fonts/roboto/400Regular_Italic/Roboto_400Regular_Italic.ttf?url';
import boldUrl from '@expo-google-fonts/roboto/700Bold/Roboto_700Bold.ttf?url';
import type { PdfFonts, ScriptFamily } from './content';

const scriptFonts: readonly { family: ScriptFamily; url: string; languages: string[] }[] = [
  { family: 'NotoSansJP', url: japaneseUrl, languages: ['ja-JP'] },
  { family: 'NotoSansSC', url: chineseUrl, languages: ['zh-CN', 'zh-TW'] },
  { family: 'NotoSansKR', url: koreanUrl, languages: ['ko-KR'] },
  { family: 'NotoSansArabic', url: arabicUrl, languages: ['ar-SA', 'ar-AE', 'ar-EG'] },
];

const cache = new Map<string, Blob>();

/** Never fails: the document is written without a family that cannot be read, and the next one tries again. */
export async function loadFonts(language: string): Promise<PdfFonts> {
  const [roboto, script] = await Promise.all([loadRoboto(), loadScriptFont(language)]);
  return { roboto, script };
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

async function loadScriptFont(language: string): Promise<PdfFonts['script']> {
  const font = scriptFonts.find(({ languages }) => languages.includes(language));
  if (!font) return undefined;
  try {
    return { family: font.family, file: await downloadFont(font.url) };
  } catch (error) {
    console.error(`Failed to load ${font.family} font:`, error);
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
