/*
 * Has the page make one PDF and handle its pictures alone in the same run, then compares the two
 * times. The ratio of 1 asks that the whole export take no longer than the bare work.
 */
import { withScript } from '../../e2e/support/script-page';
import { report, type Timing } from '../support/report';

const STEPS = 100;
const PAUSE_LIMIT_MS = 100;

interface PdfLoad {
  run: (steps: number) => { bare: Timing; pdf: Timing; bytes: number };
}

/** The first export of a run, with the start of its workers. */
export default async function pdfExport(): Promise<void> {
  await withScript<PdfLoad>('page/export/pdf/testing/load.ts', async ({ run }) => {
    const { bare, pdf, bytes } = await run(STEPS);
    report(`PDF of ${STEPS} steps of 1920x1080, ${(bytes / 1e6).toFixed(1)} MB`, pdf.took, {
      yardstick: { name: 'the pictures alone, in one worker', value: bare.took, maxRatio: 1 },
    });
    report('longest pause of the page', pdf.pause, { limit: PAUSE_LIMIT_MS });
  });
}
