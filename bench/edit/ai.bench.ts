/*
 * Tiles a small labelled sample into one full-screen JPEG and sends it through the AI client of a
 * running app: two chunks of fifteen frames, then one frame alone. Each chunk yields a duration
 * and the longest pause that the preloaded monitor script printed meanwhile. The durations are set
 * against fifteen times the single request, the pauses against a fixed limit.
 */
import { decode, encode } from 'jpeg-js';
import { labelledFrame } from '#cloud/server/ai/testing/samples';
import { aiClientIn } from '../../e2e/support/ai-client';
import { launchSignedIn } from '../../e2e/support/signed-in';
import { timeOf } from '../support/bare-work';
import { report } from '../support/report';

const SCREEN = { width: 1920, height: 1080 };
const CHUNK_SIZE = 15;
/** The embedded service gets the pictures as guides keep them. */
const KEPT_QUALITY = 85;

/** A chunk of full-size frames through the embedded AI service, and the desktop process's longest pause meanwhile. */
export default async function measure(): Promise<void> {
  const frame = screenFullOfLabels();
  // The entries share one object, so the costly drawing and encoding happens once, before any
  // timing.
  const frames = Array.from({ length: CHUNK_SIZE }, () => frame);
  const { program, page, stop } = await launchSignedIn({
    script: 'bench/support/pause-monitor.cjs',
  });
  try {
    const ai = await aiClientIn(page);
    const describe = async (chunk: typeof frames) => {
      const { steps } = await ai.generateGuideChunk(chunk, 'en-US', '', false, true);
      if (!steps.every(({ title }) => title.includes('Clipboard')))
        throw new Error('The labels were not read, so the figure means nothing.');
    };
    const runs = [];
    for (const name of ['first chunk', 'next chunk']) {
      // Drops what the monitor printed during launch or the previous run, so that each run counts
      // its own pauses.
      program.output = '';
      const took = await timeOf(() => describe(frames));
      const pauses = [...program.output.matchAll(/paused for ([\d.]+)/g)].map(([, ms]) =>
        Number(ms),
      );
      // The leading 0 covers a run without pauses, as Math.max of nothing would be -Infinity.
      runs.push({ name, took, pause: Math.max(0, ...pauses) });
    }
    // Timed after both chunks, so that the cost of a first request falls on the first chunk and
    // not on the yardstick.
    const single = await timeOf(() => describe([frame]));
    for (const { name, took, pause } of runs) {
      report(`${name}, ${CHUNK_SIZE} frames of 1920x1080`, took, {
        yardstick: { name: `${CHUNK_SIZE} times a single frame`, value: CHUNK_SIZE * single },
      });
      report(`${name}, longest pause of the desktop process`, pause, { limit: 100 });
    }
  } finally {
    await stop();
  }
}

/** Tiles the sample over a whole screen, which makes a larger JPEG than most screens do. */
function screenFullOfLabels() {
  const { image, clickPoint } = labelledFrame();
  const tile = decode(Buffer.from(image, 'base64'));
  const data = Buffer.alloc(SCREEN.width * SCREEN.height * 4);
  for (let y = 0; y < SCREEN.height; y++) {
    // Starts again at the top of the tile once its rows run out: with a tile 100 rows high, row
    // 250 of the screen takes row 50.
    const rowStart = (y % tile.height) * tile.width * 4;
    const row = tile.data.subarray(rowStart, rowStart + tile.width * 4);
    // A fill repeats its source until the range is full, so the last copy of the row is cut off at
    // the screen's right edge.
    data.fill(row, y * SCREEN.width * 4, (y + 1) * SCREEN.width * 4);
  }
  const compressedImage = encode({ ...SCREEN, data }, KEPT_QUALITY).data.toString('base64');
  return { compressedImage, clickPoint, videoDimensions: SCREEN };
}
