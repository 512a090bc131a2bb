// node scripts/synthesize-shutter.mjs: writes assets/shutter.wav, the two clicks of a camera's shutter.
import { writeFileSync } from 'node:fs';

const sampleRate = 44100;
const seconds = 0.22;
const peak = 0.7;

/** The mirror goes up, the curtain closes, and each rebounds once. Times in seconds, pitches in hertz. */
const clicks = [
  { start: 0.004, decay: 0.006, pitch: 2400, gain: 1 },
  { start: 0.02, decay: 0.01, pitch: 900, gain: 0.35 },
  { start: 0.095, decay: 0.009, pitch: 1700, gain: 0.85 },
  { start: 0.115, decay: 0.016, pitch: 450, gain: 0.3 },
];

/** Noise from a fixed seed, so that every run writes the same file. */
let seed = 1;
function noise() {
  seed = (seed * 16807) % 2147483647;
  return seed / 2 ** 30 - 1;
}

/** @param {number} time */
function sampleAt(time) {
  let sum = 0;
  for (const { start, decay, pitch, gain } of clicks) {
    const age = time - start;
    if (age < 0) continue;
    const ring = Math.sin(2 * Math.PI * pitch * age);
    sum += gain * Math.exp(-age / decay) * (0.65 * noise() + 0.35 * ring);
  }
  return sum;
}

/** Mono, 16-bit PCM. @param {number[]} samples */
function encodeWav(samples) {
  const headerSize = 44;
  const file = Buffer.alloc(headerSize + samples.length * 2);
  file.write('RIFF', 0);
  file.writeUInt32LE(file.length - 8, 4);
  file.write('WAVEfmt ', 8);
  file.writeUInt32LE(16, 16); // size of the format chunk
  file.writeUInt16LE(1, 20); // PCM
  file.writeUInt16LE(1, 22); // channels
  file.writeUInt32LE(sampleRate, 24);
  file.writeUInt32LE(sampleRate * 2, 28); // bytes per second
  file.writeUInt16LE(2, 32); // bytes per frame
  file.writeUInt16LE(16, 34); // bits per sample
  file.write('data', 36);
  file.writeUInt32LE(samples.length * 2, 40);
  for (const [index, sample] of samples.entries())
    file.writeInt16LE(Math.round(sample * 32767), headerSize + index * 2);
  return file;
}

const length = Math.round(seconds * sampleRate);
const samples = Array.from({ length }, (_, index) => sampleAt(index / sampleRate));
const loudest = Math.max(...samples.map(Math.abs));
const normalized = samples.map((sample) => (sample / loudest) * peak);
writeFileSync(new URL('../assets/shutter.wav', import.meta.url), encodeWav(normalized));
