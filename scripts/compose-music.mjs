// node scripts/compose-music.mjs: synthesizes the built-in music tracks into assets/music. Needs FFmpeg.
// Each is a loop of eight bars; notes that ring past its end continue at its start, so it repeats without a break.
import { execFileSync } from 'node:child_process';
import { fileURLToPath } from 'node:url';

const sampleRate = 44100;
const bars = 8;
const beatsPerBar = 4;
/** All tracks get the same loudness (RMS), so that one volume setting suits them all. */
const loudness = 0.13;
const tau = 2 * Math.PI;

/**
 * @typedef {(time: number, frequency: number) => number} Wave
 * @typedef {{ wave: Wave, attack: number, release: number, gain: number, pan: number }} Instrument
 * @typedef {{ instrument: Instrument, beat: number, length: number, pitch: number }} Note
 * @typedef {[beat: number, length: number][]} Rhythm
 * @typedef {object} Track
 * @property {number} tempo beats per minute
 * @property {number} swing how late off-beat eighths come, in beats
 * @property {number[][]} chords MIDI pitches for each of four bars, the bass first
 * @property {Instrument} harmony
 * @property {Rhythm} comping
 * @property {Rhythm} bassLine
 * @property {Instrument} lead
 * @property {string} melody a character for each eighth of two bars: a note of the chord, or "." for a rest
 * @property {number[]} kicks
 */

/** @type {(time: number, frequency: number) => number} */
const sine = (time, frequency) => Math.sin(tau * frequency * time);

/** Overtones fade faster than the fundamental, as on a string. @type {(levels: number[], decay: number) => Wave} */
const overtones = (levels, decay) => (time, frequency) =>
  levels.reduce(
    (sum, level, index) =>
      sum + level * sine(time, frequency * (index + 1)) * Math.exp(-time * decay * (index + 1)),
    0,
  );

/** Repeatable, so that running the script again changes no file. @type {(time: number) => number} */
const noise = (time) => (Math.sin(time * 1e7) * 43758.5453) % 1;

const softTone = overtones([1, 0.3, 0.15, 0.06], 0.05);

/** @satisfies {Record<string, Instrument>} */
const instruments = {
  electricPiano: {
    wave: (time, frequency) =>
      Math.sin(tau * frequency * time + 1.3 * Math.exp(-time * 4) * sine(time, frequency)) *
      Math.exp(-time * 1.1),
    attack: 0.006,
    release: 0.3,
    gain: 0.16,
    pan: -0.25,
  },
  pad: {
    wave: (time, frequency) =>
      softTone(time, frequency * 0.998) + softTone(time, frequency * 1.002),
    attack: 0.5,
    release: 0.9,
    gain: 0.05,
    pan: -0.15,
  },
  guitar: {
    wave: overtones([1, 0.6, 0.35, 0.2, 0.1], 2.2),
    attack: 0.004,
    release: 0.2,
    gain: 0.15,
    pan: 0.2,
  },
  vibraphone: {
    wave: (time, frequency) =>
      overtones([1, 0, 0, 0.25], 1.8)(time, frequency) * (1 + 0.2 * sine(time, 5)),
    attack: 0.004,
    release: 0.9,
    gain: 0.17,
    pan: 0.35,
  },
  synth: {
    wave: overtones([1, 0.15, 0.35, 0.1, 0.2, 0, 0.1], 3),
    attack: 0.005,
    release: 0.2,
    gain: 0.12,
    pan: 0.3,
  },
  bass: { wave: overtones([1, 0.4, 0.12], 1), attack: 0.01, release: 0.1, gain: 0.3, pan: 0 },
  kick: {
    wave: (time) => Math.sin(tau * (48 * time - 2 * Math.exp(-time * 35))) * Math.exp(-time * 16),
    attack: 0.002,
    release: 0.2,
    gain: 0.35,
    pan: 0,
  },
  shaker: {
    wave: (time) => (noise(time) - noise(time + 1 / sampleRate)) * Math.exp(-time * 55),
    attack: 0.008,
    release: 0.08,
    gain: 0.035,
    pan: -0.4,
  },
};

// prettier-ignore
/** @type {Record<string, Track>} */
const tracks = {
  luxury_chill: {
    tempo: 78, swing: 0.06, kicks: [0, 2.5],
    chords: [[41, 57, 60, 64, 67], [40, 55, 59, 62, 67], [38, 53, 57, 60, 64], [36, 52, 55, 59, 62]],
    harmony: instruments.pad, comping: [[0, 4]], bassLine: [[0, 2.2], [2.5, 1.3]],
    lead: instruments.electricPiano, melody: '3..2.1..2..1.0..',
  },
  free: {
    tempo: 104, swing: 0, kicks: [0, 2],
    chords: [[43, 55, 59, 62, 67], [38, 54, 57, 62, 66], [40, 55, 59, 64, 67], [36, 55, 60, 64, 67]],
    harmony: instruments.guitar, comping: [[0, 1.4], [1.5, 1], [3, 0.9]], bassLine: [[0, 1.4], [1.5, 0.4], [2, 1.8]],
    lead: instruments.vibraphone, melody: '1.2.3.2.2..1..0.',
  },
  background_lounge: {
    tempo: 88, swing: 0.15, kicks: [0],
    chords: [[38, 53, 57, 60, 64], [43, 53, 57, 59, 64], [36, 52, 55, 59, 62], [45, 55, 59, 60, 64]],
    harmony: instruments.electricPiano, comping: [[0, 1.3], [1.5, 2.2]], bassLine: [[0, 1.8], [2, 0.9], [3, 0.9]],
    lead: instruments.vibraphone, melody: '..01.3..2....1..',
  },
  retro_night: {
    tempo: 100, swing: 0, kicks: [0, 1, 2, 3],
    chords: [[45, 57, 60, 64, 69], [41, 57, 60, 65, 69], [36, 55, 60, 64, 67], [43, 55, 59, 62, 67]],
    harmony: instruments.pad, comping: [[0, 4]], bassLine: [[0.5, 0.4], [1.5, 0.4], [2.5, 0.4], [3.5, 0.4]],
    lead: instruments.synth, melody: '0123212101232.1.',
  },
  lounge_cafe: {
    tempo: 116, swing: 0, kicks: [0, 1.5, 2, 3.5],
    chords: [[38, 54, 57, 61, 64], [47, 54, 57, 59, 62], [40, 55, 59, 62, 66], [45, 55, 59, 61, 66]],
    harmony: instruments.guitar, comping: [[0, 0.8], [1, 0.8], [2.5, 1.2]], bassLine: [[0, 1.4], [1.5, 0.4], [2, 1.4]],
    lead: instruments.electricPiano, melody: '2..1..0..1.2.3..',
  },
};

/** @type {(track: Track, bar: number) => Note[]} */
function notesOfBar(track, bar) {
  const [root = 0, ...chord] = track.chords[bar % track.chords.length] ?? [];
  /** @type {Note[]} */
  const notes = [];
  /** @type {(instrument: Instrument, beat: number, length: number, pitch?: number) => void} */
  const play = (instrument, beat, length, pitch = 0) => {
    const delay = beat % 1 >= 0.5 ? track.swing : 0;
    notes.push({ instrument, beat: bar * beatsPerBar + beat + delay, length, pitch });
  };

  for (const [beat, length] of track.comping) {
    const strum = 0.02;
    chord.forEach((pitch, index) => play(track.harmony, beat + index * strum, length, pitch));
  }
  for (const [beat, length] of track.bassLine) play(instruments.bass, beat, length, root);
  for (const beat of track.kicks) play(instruments.kick, beat, 0.2);

  // The second half answers the first with the melody turned upside down.
  const melodyNotes = bar < bars / 2 ? chord : chord.toReversed();
  const eighths = beatsPerBar * 2;
  for (let eighth = 0; eighth < eighths; eighth++) {
    play(instruments.shaker, eighth / 2, 0.1);
    const pitch = melodyNotes[Number(track.melody[(bar % 2) * eighths + eighth])];
    if (pitch) play(track.lead, eighth / 2, 0.9, pitch + 12);
  }
  return notes;
}

/** Adds a note to interleaved stereo samples. @type {(samples: Float32Array, note: Note, beatSeconds: number) => void} */
function render(samples, { instrument, beat, length, pitch }, beatSeconds) {
  const { wave, attack, release, gain, pan } = instrument;
  const frequency = 440 * 2 ** ((pitch - 69) / 12);
  const seconds = length * beatSeconds + release;
  const start = Math.round(beat * beatSeconds * sampleRate);
  for (let offset = 0; offset < seconds * sampleRate; offset++) {
    const time = offset / sampleRate;
    const envelope = Math.min(1, time / attack, (seconds - time) / release);
    const value = gain * envelope * wave(time, frequency);
    const left = ((start + offset) * 2) % samples.length;
    samples[left] = (samples[left] ?? 0) + value * (1 - pan);
    samples[left + 1] = (samples[left + 1] ?? 0) + value * (1 + pan);
  }
}

/** @type {(track: Track) => Float32Array} */
function compose(track) {
  const beatSeconds = 60 / track.tempo;
  const dry = new Float32Array(2 * Math.round(bars * beatsPerBar * beatSeconds * sampleRate));
  for (let bar = 0; bar < bars; bar++) {
    for (const note of notesOfBar(track, bar)) render(dry, note, beatSeconds);
  }
  // An odd offset puts the echo on the other channel.
  const echo = 2 * Math.round(0.75 * beatSeconds * sampleRate) + 1;
  const wet = dry.map((value, index) => value + 0.16 * (dry.at(index - echo) ?? 0));
  const rms = Math.sqrt(wet.reduce((sum, value) => sum + value * value, 0) / wet.length);
  return wet.map((value) => Math.tanh((value * loudness) / rms));
}

for (const [name, track] of Object.entries(tracks)) {
  const file = fileURLToPath(new URL(`../assets/music/${name}.mp3`, import.meta.url));
  const input = ['-f', 'f32le', '-ar', String(sampleRate), '-ac', '2', '-i', '-'];
  const output = ['-c:a', 'libmp3lame', '-q:a', '7', '-bitexact', '-y', file];
  execFileSync('ffmpeg', ['-v', 'error', ...input, ...output], { input: compose(track) });
  console.log(`Wrote ${name}.mp3`);
}
