/** Reads the text in pictures, to test that what is hidden cannot be read. */
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import { createWorker, OEM, PSM, type Worker } from 'tesseract.js';

const { resolve } = createRequire(import.meta.url);
let recognizer: Promise<Worker> | undefined;

export async function readText(picture: string | Buffer): Promise<string> {
  // Keeps the promise, not the worker, so that calls made during the start share one recognizer.
  recognizer ??= startRecognizer();
  const { data } = await (await recognizer).recognize(picture);
  return data.text;
}

async function startRecognizer(): Promise<Worker> {
  // Points to the language data in the installed package, so that nothing is downloaded.
  const langPath = join(dirname(resolve('@tesseract.js-data/spa')), '4.0.0_best_int');
  const worker = await createWorker('spa', OEM.LSTM_ONLY, { langPath, cacheMethod: 'none' });
  // Sparse mode looks for scattered pieces of text without expecting a page layout.
  await worker.setParameters({ tessedit_pageseg_mode: PSM.SPARSE_TEXT, user_defined_dpi: '150' });
  return worker;
}
