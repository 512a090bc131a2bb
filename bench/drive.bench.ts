/** Copies a guide of 100 MB to a local stand-in for Drive, and fetches it back. */
import { randomBytes } from 'node:crypto';
import { PNG } from 'pngjs';
import { connectDrive, pressIn } from '../e2e/google';
import { launchSignedIn } from '../e2e/signed-in';
import { waitForView } from '../e2e/views';
import { startGoogle } from '../standin/google/service';
import { processesOf } from './processes';
import { report } from './report';

/**
 * At 1000 by 1000 points of four bytes, 25 pictures make 100 MB.
 */
const PICTURES = 25;
/** Noise does not compress, so each picture takes 4 MB. */
const SIDE = 1000;

/**
 * Replaces the pixel data with random bytes, which must number exactly width times height times
 * four. Filter type 0 stores the rows unfiltered, as filtering gains nothing on noise.
 */
function noisePicture(): Blob {
  const png = Object.assign(new PNG({ width: SIDE, height: SIDE }), {
    data: randomBytes(SIDE * SIDE * 4),
  });
  return new Blob([new Uint8Array(PNG.sync.write(png, { filterType: 0 }))], { type: 'image/png' });
}

const google = await startGoogle();
const steps = Array.from({ length: PICTURES }, () => ({ title: 'Click', picture: noisePicture() }));
const { program, page, stop } = await launchSignedIn({
  env: google.env,
  user: { googleDriveFolder: google.addFolder('Guides') },
  guides: [{ title: 'Large', steps }],
});
const press = pressIn(program, page);

/**
 * Reports the largest peak among the page processes, not their sum. The first process in the list
 * is taken as the desktop process, and an empty list gives NaN.
 */
function reportMemory(moment: string): void {
  const processes = processesOf(program);
  const pages = processes.filter(({ isPage }) => isPage).map((each) => each.peakMegabytes);
  report(`peak of the page ${moment}`, Math.max(...pages), { unit: 'MB' });
  report(`peak of the desktop process ${moment}`, processes[0]?.peakMegabytes ?? NaN, {
    unit: 'MB',
  });
}

/**
 * Memory is read after the time has been reported, so reading it does not lengthen the measured
 * work.
 */
async function measure(name: string, work: () => Promise<unknown>): Promise<void> {
  const start = performance.now();
  await work();
  report(name, performance.now() - start);
  reportMemory(`after the ${name}`);
}

try {
  await connectDrive(program, page);
  reportMemory('before');
  await press('Actions');
  await program.click(page.getByRole('menuitem', { name: 'Cloud' }));
  // The upload counts as finished when the Cloud button shows a 1, with or without space between.
  // The wait is two minutes because the guide is large.
  await measure('upload', async () => {
    await program.click(page.getByRole('menuitem', { name: 'Upload local to Cloud' }));
    await page.getByRole('button', { name: /^Cloud\s*1/ }).waitFor({ timeout: 120_000 });
  });
  const [copy] = google.drive.filesOfType('application/json');
  report('file in Drive', google.drive.contentOf(copy?.id ?? '').length / 1e6, { unit: 'MB' });

  await program.click(page.getByRole('button', { name: /^Cloud/ }));
  await press('Download from Cloud');
  // The button before this opens the question whether to overwrite, so the clock starts with the
  // answer and stops when the viewer appears.
  await measure('download', async () => {
    await press('Overwrite');
    await waitForView(page, 'viewer');
  });
} finally {
  // The program stops first, so that the service it talks to is still there while it shuts down.
  await stop();
  await google.close();
}
