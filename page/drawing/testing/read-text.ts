/** Reads text from pictures, to test that what is hidden cannot be read. */
import { createWorker, OEM, PSM, type Worker } from 'tesseract.js';

const packages = new URL('/node_modules/', location.href).href;
let recognizer: Promise<Worker> | undefined;

/** All text that the recognizer finds anywhere in a picture. */
export async function readText(picture: Blob): Promise<string> {
  recognizer ??= startRecognizer();
  const { data } = await (await recognizer).recognize(picture);
  return data.text;
}

async function startRecognizer(): Promise<Worker> {
  const worker = await createWorker('spa', OEM.LSTM_ONLY, {
    workerPath: `${packages}tesseract.js/dist/worker.min.js`,
    corePath: `${packages}tesseract.js-core/tesseract-core-simd-lstm.wasm.js`,
    langPath: `${packages}@tesseract.js-data/spa/4.0.0_best_int`,
    workerBlobURL: false,
    cacheMethod: 'none',
  });
  await worker.setParameters({ tessedit_pageseg_mode: PSM.SPARSE_TEXT, user_defined_dpi: '150' });
  return worker;
}
