// node scripts/record-test-videos.mjs: records the videos that the tests of desktop/media use, with Chromium's own
// recorder. They are kept in the repository because recording in real time depends on the machine's load.
import { writeFileSync } from 'node:fs';
import { chromium } from 'playwright-core';
import { findChromium } from './find-program.mjs';

/**
 * @typedef {object} Video
 * @property {number} width
 * @property {number} height
 * @property {number} seconds
 * @property {number} [channels] of a 440 Hz tone
 * @property {[number, number]} [still] no frame is drawn between these seconds
 * @property {number} [laterWidth] the width in the second half
 */

/** @type {Record<string, Video>} */
const videos = {
  mono: { width: 640, height: 360, seconds: 2, channels: 1 },
  'stereo-portrait': { width: 180, height: 320, seconds: 1, channels: 2 },
  'silent-odd': { width: 1715, height: 943, seconds: 1 },
  still: { width: 320, height: 180, seconds: 6, still: [1, 5] },
  resized: { width: 320, height: 180, seconds: 2, laterWidth: 200 },
};

/** Runs in the page. The picture is white above and red below, with a dot that moves along the top. */
async function record(/** @type {Video} */ video) {
  const { width, height, seconds, channels, still, laterWidth } = video;
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  const context = canvas.getContext('2d', { alpha: false });
  if (!context) throw new Error('No 2D context');
  const stream = canvas.captureStream();
  if (channels) {
    const audio = new AudioContext();
    await audio.resume();
    const destination = new MediaStreamAudioDestinationNode(audio, { channelCount: channels });
    const tone = new OscillatorNode(audio, { frequency: 440 });
    tone.connect(new GainNode(audio, { gain: 0.25 })).connect(destination);
    tone.start();
    for (const track of destination.stream.getAudioTracks()) stream.addTrack(track);
  }
  const mimeType = 'video/webm; codecs=vp9';
  const recorder = new MediaRecorder(stream, { mimeType, audioBitsPerSecond: 24_000 });
  /** @type {Blob[]} */
  const chunks = [];
  recorder.addEventListener('dataavailable', ({ data }) => chunks.push(data));
  // Recording in slices leaves the file without a duration.
  recorder.start(500);

  const start = performance.now();
  for (let time = 0; time < seconds; time = (performance.now() - start) / 1000) {
    if (laterWidth && time > seconds / 2) canvas.width = laterWidth;
    if (!still || time < still[0] || time > still[1]) {
      context.fillStyle = 'rgb(253 253 253)';
      context.fillRect(0, 0, canvas.width, height);
      context.fillStyle = 'rgb(200 30 30)';
      context.fillRect(0, height / 2, canvas.width, height);
      context.fillRect(time * 20, 0, 4, 4);
    }
    await new Promise((resolve) => setTimeout(resolve, 100));
  }
  recorder.stop();
  await new Promise((resolve) => recorder.addEventListener('stop', resolve));
  return [...new Uint8Array(await new Blob(chunks).arrayBuffer())];
}

const browser = await chromium.launch({
  executablePath: findChromium(),
  args: ['--autoplay-policy=no-user-gesture-required'],
});
const page = await browser.newPage();
for (const [name, video] of Object.entries(videos)) {
  const file = new URL(`../desktop/media/testing/recordings/${name}.webm`, import.meta.url);
  writeFileSync(file, Uint8Array.from(await page.evaluate(record, video)));
}
await browser.close();
