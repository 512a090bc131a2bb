// node scripts/speak-tutorial.mjs: speaks the tutorial's texts into assets/tutorial-es and assets/tutorial-en.
// Needs eSpeak NG and FFmpeg. Run it again after changing a text that page/tutorial/narration.json names.
import { execFileSync } from 'node:child_process';
import { mkdirSync, readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';

const voices = { en: 'en-us', es: 'es' };
const wordsPerMinute = 165;
/** One byte a sample at this rate keeps speech clear and the files small. */
const encoding = ['-ar', '11025', '-c:a', 'pcm_mulaw', '-fflags', '+bitexact'];
/** The voices come close to full scale, and resampling overshoots. */
const headroom = ['-af', 'volume=0.8'];

/** @param {string} path */
const fromRoot = (path) => fileURLToPath(new URL(`../${path}`, import.meta.url));
/** @param {string} path */
const readJson = (path) => JSON.parse(readFileSync(fromRoot(path), 'utf8'));

/** Drops the signs that would be read out, and keeps the program's name from being spelled. @param {string} text */
function speakable(text) {
  return text
    .replaceAll('+ ', '')
    .replaceAll(' ->', ',')
    .replaceAll(/\B'|'\B/g, '')
    .replaceAll('VELDO', 'Veldo');
}

/** @type {Record<string, { file: string, texts: string[] }>} */
const narration = readJson('page/tutorial/narration.json');

for (const [language, voice] of Object.entries(voices)) {
  const catalogue = readJson(`locales/${language}.json`);
  const folder = fromRoot(`assets/tutorial-${language}`);
  mkdirSync(folder, { recursive: true });
  for (const { file, texts } of Object.values(narration)) {
    const sentences = texts.map((key) =>
      key.split('.').reduce((group, name) => group[name], catalogue),
    );
    const speech = execFileSync('espeak-ng', ['-v', voice, '-s', `${wordsPerMinute}`, '--stdout'], {
      input: speakable(sentences.join(' ')),
    });
    const output = [...headroom, ...encoding, '-y', `${folder}/${file}`];
    execFileSync('ffmpeg', ['-v', 'error', '-i', '-', ...output], { input: speech });
  }
}
