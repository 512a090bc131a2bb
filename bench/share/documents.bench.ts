/*
 * Exports a guide of the same length in several formats within one page, and reports the time and
 * the longest pause of each. The PDF has to come first, since its time is the yardstick for the
 * others.
 */
import { withScript } from '../../e2e/support/script-page';
import { report, type Timing } from '../support/report';

const STEPS = 100;
const PAUSE_LIMIT_MS = 200;

interface DocumentLoad {
  measure: (format: string, steps: number) => Timing & { bytes: number };
}

/** The first export of each format, with the start of its writer. */
export default async function documentExports(): Promise<void> {
  await withScript<DocumentLoad>('page/export/testing/documents.ts', async ({ measure }) => {
    const pdf = await measure('pdf', STEPS);
    for (const format of ['docx', 'pptx', 'html', 'tutorial', 'markdown']) {
      const { took, pause, bytes } = await measure(format, STEPS);
      // With a PDF that took 3 seconds, a format reaches the ratio of 2 at 6 seconds.
      report(`${format} of ${STEPS} steps of 1920x1080, ${(bytes / 1e6).toFixed(1)} MB`, took, {
        yardstick: { name: 'the PDF', value: pdf.took, maxRatio: 2 },
      });
      report('longest pause of the page', pause, { limit: PAUSE_LIMIT_MS });
    }
  });
}
