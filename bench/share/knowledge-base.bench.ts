import { pngPicture } from '../../e2e/support/guides';
import { openKnowledgeBase } from '../../e2e/support/knowledge-base';
import { launchSignedIn, type SignedIn } from '../../e2e/support/signed-in';
import { report } from '../support/report';

const STEPS = 100;
const ENTRIES = 500;
const ENTRY_BYTES = 50_000;
const ENTRIES_PER_ROUND = 20;
const TIMEOUT_MS = 120_000;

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
  await reportTimeUntil(app, `publishing ${STEPS} steps`, 'Guide Published!');
  await program.press('Escape');
}

async function addEntries({ page, person }: SignedIn): Promise<void> {
  const kb = await openKnowledgeBase(page, person);
  const htmlContent = 'x'.repeat(ENTRY_BYTES);
  const add = (index: number) =>
    kb.merge(['guides', `entry_${index}`], {
      title: `Guide ${index}`,
      modifiedAt: new Date(index).toISOString(),
      htmlContent,
    });
  for (let first = 0; first < ENTRIES; first += ENTRIES_PER_ROUND)
    await Promise.all(Array.from({ length: ENTRIES_PER_ROUND }, (_, index) => add(first + index)));
  await kb.close();
}

async function measureTab(app: SignedIn): Promise<void> {
  const { program, page } = app;
  await program.click(page.getByRole('button', { name: 'Settings' }));
  for (const visit of ['first', 'second']) {
    await program.click(page.getByRole('button', { name: 'Version' }));
    await program.click(page.getByRole('dialog').getByRole('button', { name: 'Knowledge Base' }));
    await reportTimeUntil(app, `tab with ${ENTRIES} entries, ${visit} visit`, `(${ENTRIES + 1})`);
  }
}

/** Waits for a text in the open dialog, and notes the longest pause of the page meanwhile. */
async function reportTimeUntil({ page }: SignedIn, name: string, text: string): Promise<void> {
  const startedAt = performance.now();
  const pauses = await page.evaluateHandle(() => {
    const durations: number[] = [];
    new PerformanceObserver((list) =>
      durations.push(...list.getEntries().map(({ duration }) => duration)),
    ).observe({ type: 'longtask' });
    return durations;
  });
  await page.getByRole('dialog').getByText(text).waitFor({ timeout: TIMEOUT_MS });
  report(name, performance.now() - startedAt);
  report('  longest task (0: none over 50 ms)', Math.max(0, ...(await pauses.jsonValue())));
}
