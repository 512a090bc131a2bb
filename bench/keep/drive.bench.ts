/** Fetches a guide of 100 MB from a local stand-in for Drive, and copies it back. */
import { randomBytes } from 'node:crypto';
import { PNG } from 'pngjs';
import { withTimeout } from '#model/with-timeout';
import type { Program } from '../../e2e/support/driver';
import { connectDrive, pressIn } from '../../e2e/support/google';
import { launchSignedIn } from '../../e2e/support/signed-in';
import { startGoogle } from '../../standin/google/service';
import { loopback, timeOf } from '../support/bare-work';
import { peaksOf, reportPeaks } from '../support/processes';
import { report } from '../support/report';

const TIMEOUT_MS = 120_000;
/**
 * At 4 MB each they make 100 MB of pixels, and about 133 MB once written as base64.
 */
const PICTURES = 25;
/** Noise does not compress, so each picture takes 4 MB. */
const SIDE = 1000;

function noisePicture(): string {
  const png = Object.assign(new PNG({ width: SIDE, height: SIDE }), {
    data: randomBytes(SIDE * SIDE * 4),
  });
  // Filter 0 stores the rows as they are; trying other filters would cost time and gain nothing on
  // noise.
  return `data:image/png;base64,${PNG.sync.write(png, { filterType: 0 }).toString('base64')}`;
}

/** @param fileBytes returns the size of the file in Drive once the work is done */
async function measure(
  program: Program,
  name: string,
  fileBytes: () => number,
  work: () => Promise<unknown>,
): Promise<void> {
  // Read before the work, as the starting point for the peaks reported at the end.
  const before = peaksOf(program);
  const took = await timeOf(work);
  // Asked only now, because an upload replaces the file. The loopback yardstick then moves the
  // same number of bytes.
  const bytes = fileBytes();
  report(`${name} of ${Math.round(bytes / 1e6)} MB`, took, { yardstick: await loopback(bytes) });
  reportPeaks(program, before);
}

function largeGuide(): string {
  // Calls noisePicture once for each entry, so the pictures differ and none can stand in for
  // another.
  const frames = Array.from({ length: PICTURES }, noisePicture);
  const steps = frames.map((_, frameIndex) => ({
    id: `step_${frameIndex}`,
    title: 'Click',
    description: '',
    frameIndex,
  }));
  return JSON.stringify({ id: 'large', title: 'Large', steps, frames });
}

export default async function measureDrive(): Promise<void> {
  const google = await startGoogle();
  const folder = google.addFolder('Guides');
  // Put into the folder before the app starts, so that there is a guide to download; its id stays
  // the key for both size readings.
  const { id } = google.drive.put({ name: 'large.json', parents: [folder.id] }, largeGuide());
  const { program, page, stop } = await launchSignedIn({
    env: google.env,
    user: { googleDriveFolder: folder },
  });
  const press = pressIn(program, page);
  // A function and not a value, since the content is looked up anew after each piece of work.
  const fileBytes = () => google.drive.contentOf(id).length;
  try {
    await connectDrive(program, page);
    await program.click(page.getByRole('button', { name: /^Cloud/ }));
    // Ends when the viewer is shown, so the time covers opening the guide as well as fetching it.
    await measure(program, 'download', fileBytes, async () => {
      await press('Download from Cloud');
      await page.locator('[data-view=viewer]').waitFor({ timeout: TIMEOUT_MS });
    });
    // Pressed outside the measurement, so the time starts with the confirmation that sets off the
    // upload.
    await press('Upload local to cloud');
    await measure(program, 'upload', fileBytes, async () => {
      // The upload ends with a listing of the whole folder.
      const listing = google.hold(/^GET \/drive\/v3\/files\?(?!.*large)/);
      // The hold is in place before this press, so the closing listing cannot slip past. Its
      // pattern skips requests that mention the guide's name.
      await press('Overwrite');
      await withTimeout(listing.arrived, TIMEOUT_MS, 'The upload did not end.');
      // Lets the held request go on, so that the app is not left waiting for its answer.
      listing.release();
    });
  } finally {
    // The app is stopped before the service that it talks to.
    await stop();
    await google.close();
  }
}
