/*
 * Runs three stages in one signed-in session: it publishes a long guide, writes many entries
 * straight into the knowledge base, and opens the settings tab that shows them. The order matters,
 * because the tab is ready when its count includes the published guide as well as the added
 * entries. Publishing and both visits to the tab are timed by the same helper, which waits for a
 * text in the dialog and collects long tasks meanwhile.
 */
import { pngPicture } from '../../e2e/support/guides';
import { openKnowledgeBase } from '../../e2e/support/knowledge-base';
import { launchSignedIn, type SignedIn } from '../../e2e/support/signed-in';
import { loopback } from '../support/bare-work';
import { report, type Timing } from '../support/report';

const STEPS = 100;
const ENTRIES = 500;
const ENTRY_BYTES = 50_000;
const ENTRIES_PER_ROUND = 20;
const TIMEOUT_MS = 120_000;
const PAUSE_LIMIT_MS = 100;
const LONGEST_TASK = '  longest task (0: none over 50 ms)';

/** Publishing 100 screenshots of 1920x1080, and opening the settings tab with 500 entries of 50 kB. */
export default async function measure(): Promise<void> {
  const steps = Array.from({ length: STEPS }, (_, index) => ({
    title: `Step ${index}`,
    // Equal pictures would be uploaded only once.
    picture: pngPicture({ width: 1920, height: 1080, color: [index * 2, 115, 232 - index * 2] }),
  }));
  const app = await launchSignedIn({ user: { role: 'admin' }, guides: [{ title: 'Long', steps }] });
  try {
    await measurePublishing(app);
    await addEntries(app);
    await measureTab(app);
  } finally {
    await app.stop();
  }
}

async function measurePublishing(app: SignedIn): Promise<void> {
  const { program, page } = app;
  await app.openGuide('Long');
  await program.click(page.getByRole('button', { name: 'Publish' }));
  await program.click(page.getByRole('menuitem', { name: 'Knowledge Base' }));
  await program.click(page.getByRole('dialog').getByRole('button', { name: 'Publish' }));
  const picture = pngPicture({ width: 1920, height: 1080 });
  const { took, pause } = await timeUntil(app, 'Guide Published!');
  // Arguments of `evaluate` are serialized on their way to the page, so the picture travels as a
  // plain array of numbers. It has the size of the published ones.
  const single = await page.evaluate(timeReencoding, [
    ...new Uint8Array(await picture.arrayBuffer()),
  ]);
  // If one picture takes 30 ms, the yardstick for 100 of them is 3 seconds.
  report(`publishing ${STEPS} steps`, took, {
    yardstick: { name: 'decoding and encoding them in turn', value: STEPS * single },
  });
  report(LONGEST_TASK, pause, { yardstick: { name: 'one picture', value: single } });
  await program.press('Escape');
}

/** Runs in the page. Returns the mean time to decode a picture and encode it as JPEG. */
async function timeReencoding(bytes: number[]): Promise<number> {
  const rounds = 10;
  const start = performance.now();
  for (let round = 0; round < rounds; round++) {
    // A new blob in each round makes the page decode the picture again.
    const bitmap = await createImageBitmap(new Blob([Uint8Array.from(bytes)]));
    const canvas = new OffscreenCanvas(bitmap.width, bitmap.height);
    canvas.getContext('2d')?.drawImage(bitmap, 0, 0);
    await canvas.convertToBlob({ type: 'image/jpeg' });
  }
  return (performance.now() - start) / rounds;
}

async function addEntries({ page, person }: SignedIn): Promise<void> {
  const kb = await openKnowledgeBase(page, person);
  const htmlContent = 'x'.repeat(ENTRY_BYTES);
  // Each index gives its own key, so no entry overwrites another, and its own time of change, one
  // millisecond after the last.
  const add = (index: number) =>
    kb.merge(['guides', `entry_${index}`], {
      title: `Guide ${index}`,
      modifiedAt: new Date(index).toISOString(),
      htmlContent,
    });
  // Rounds of 20 keep the number of simultaneous writes small. The round size must divide the
  // total, here into 25 rounds; otherwise the last round would add too many entries and the tab
  // would show another count.
  for (let first = 0; first < ENTRIES; first += ENTRIES_PER_ROUND)
    await Promise.all(Array.from({ length: ENTRIES_PER_ROUND }, (_, index) => add(first + index)));
  await kb.close();
}

async function measureTab(app: SignedIn): Promise<void> {
  const { program, page } = app;
  // Both yardsticks are measured before the first visit, so they don't compete with it: 25 MB over
  // loopback, and parsing 500 strings of 50,000 characters.
  const transfer = await loopback(ENTRIES * ENTRY_BYTES);
  const parsing = {
    name: 'parsing as much JSON',
    value: await page.evaluate(timeParsing, { entries: ENTRIES, bytes: ENTRY_BYTES }),
  };
  await program.click(page.getByRole('button', { name: 'Settings' }));
  for (const visit of ['first', 'second']) {
    await program.click(page.getByRole('button', { name: 'Version' }));
    await program.click(page.getByRole('dialog').getByRole('button', { name: 'Knowledge Base' }));
    // The count is 501: the 500 added entries and the guide published before.
    const { took, pause } = await timeUntil(app, `(${ENTRIES + 1})`);
    report(`tab with ${ENTRIES} entries, ${visit} visit`, took, { yardstick: transfer });
    report(LONGEST_TASK, pause, { limit: PAUSE_LIMIT_MS, yardstick: parsing });
  }
}

/** Runs in the page. */
function timeParsing({ entries, bytes }: { entries: number; bytes: number }): number {
  const json = JSON.stringify(Array.from({ length: entries }, () => 'x'.repeat(bytes)));
  const start = performance.now();
  JSON.parse(json);
  return performance.now() - start;
}

/** Waits for a text in the open dialog, and notes the longest pause of the page meanwhile. */
async function timeUntil({ page }: SignedIn, text: string): Promise<Timing> {
  const startedAt = performance.now();
  const pauses = await page.evaluateHandle(() => {
    const durations: number[] = [];
    // The observer keeps filling the array that the handle refers to. Tasks that ended before it
    // was set up are not included.
    new PerformanceObserver((list) =>
      durations.push(...list.getEntries().map(({ duration }) => duration)),
    ).observe({ type: 'longtask' });
    return durations;
  });
  await page.getByRole('dialog').getByText(text).waitFor({ timeout: TIMEOUT_MS });
  const took = performance.now() - startedAt;
  // The leading 0 is the result when there was no long task, where `Math.max` without arguments
  // would give -Infinity. Tasks of 62 and 130 ms give 130.
  return { took, pause: Math.max(0, ...(await pauses.jsonValue())) };
}
