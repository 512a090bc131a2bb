/*
 * Measures two uploads, each in a program of its own. The first publishes one guide to four
 * targets in turn within a single session, against local servers. The second has the desktop
 * process send a huge file to a server that just counts bytes, and also watches the memory of that
 * process. Plain loopback requests of the same sizes are the yardstick for both times.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync, truncateSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startProgram } from '../../e2e/support/driver';
import { closeSettings, pressIn } from '../../e2e/support/google';
import { pngPicture } from '../../e2e/support/guides';
import {
  chooseTarget,
  goToCard,
  signInToSharePoint,
  startTargets,
} from '../../e2e/support/publishing';
import { shareVideo } from '../../e2e/support/share-video';
import { launchSignedIn } from '../../e2e/support/signed-in';
import { loopback, startCountingServer } from '../support/bare-work';
import { memoryOf } from '../support/processes';
import { report } from '../support/report';

const PICTURES = 50;
const VIDEO_BYTES = 3 * 1024 ** 3;
const TIMEOUT_MS = 120_000;

/** Publishing 50 screenshots of 1920x1080 to each target on this machine, and uploading a video of 3 GB. */
export default async function measure(): Promise<void> {
  await measureGuide();
  await measureVideo();
}

async function measureGuide(): Promise<void> {
  // Red rises from 0 to 196 in steps of 4, so no two pictures are equal.
  const steps = Array.from({ length: PICTURES }, (_, index) => ({
    title: `Step ${index}`,
    picture: pngPicture({ width: 1920, height: 1080, color: [index * 4, 115, 232] }),
  }));
  const yardstick = await loopback(...steps.map(({ picture }) => picture.size));
  const targets = await startTargets();
  const app = await launchSignedIn({
    env: targets.env,
    user: targets.user,
    guides: [{ title: 'Long', steps }],
  });
  const { program, page } = app;
  const press = pressIn(program, page);
  try {
    await app.openGuide('Long');
    // SharePoint needs a sign-in first. It is done once, ahead of the loop, so it counts towards
    // no target.
    await goToCard(program, page, 'SharePoint');
    await signInToSharePoint(program, page);
    await closeSettings(program, page);
    for (const target of ['WordPress', 'Confluence', 'SharePoint', 'FTP']) {
      await chooseTarget(program, page, target);
      if (target === 'Confluence') await page.getByLabel('1. Select a Space').selectOption('DOC');
      if (target === 'WordPress') await page.getByLabel('Add new category').waitFor();
      // The other two targets get no further click, so choosing them must already start the
      // publishing. The clock starts after the last click in either case.
      if (target === 'Confluence' || target === 'WordPress') await press('Publish');
      const startedAt = performance.now();
      await page.getByText('Published Successfully!').waitFor({ timeout: TIMEOUT_MS });
      report(`${PICTURES} pictures to ${target}`, performance.now() - startedAt, { yardstick });
      // A success message left open could satisfy the wait for the next target at once.
      await press('Close');
    }
  } finally {
    await app.stop();
    await targets.close();
  }
}

async function measureVideo(): Promise<void> {
  const folder = mkdtempSync(join(tmpdir(), 'veldo-bench-'));
  // The stand-in for Google would keep what it receives.
  const { server, origin } = await startCountingServer();
  const settingsFile = join(folder, 'settings.json');
  // Sends the program's calls to the Google API to the counting server instead.
  writeFileSync(settingsFile, JSON.stringify({ GOOGLE_HOSTS: { api: origin } }));
  const program = await startProgram({ env: { TMPDIR: folder, VELDO_SETTINGS: settingsFile } });
  try {
    const page = await program.page('index.html');
    const clip = execFileSync(
      'ffmpeg',
      '-v error -f lavfi -i testsrc=d=0.2 -c:v libvpx -f webm -'.split(' '),
    );
    // Only a file that a media job returned is sent. Below `page/outside`, an id takes the place of a signal.
    const mp4 = await page.evaluate(
      (videoFile) => {
        const request = { videoFile, introSlides: [], includeMusic: false };
        return desktopApi?.videoAddIntroAndConvertToMp4?.(request, 'convert' as never);
      },
      await shareVideo(page, clip),
    );
    // The optional calls give undefined where the API or its method is absent, so that case ends
    // here too.
    if (!mp4) throw new Error('No video was made.');
    // Lengthens the file with null bytes under the path that the media job returned, so the
    // program still accepts it.
    truncateSync(mp4.filePath, VIDEO_BYTES);

    // Resets the peak to the present size, so that the peak read after the upload leaves out the
    // conversion before it.
    writeFileSync(`/proc/${program.pid}/clear_refs`, '5');
    const before = memoryOf(program.pid, 'VmRSS');
    const startedAt = performance.now();
    const video = await page.evaluate((filePath) => {
      const metadata = {
        snippet: { title: 'Large', description: '', tags: [] },
        status: { privacyStatus: 'private' },
      } as const;
      const request = { accessToken: 'token', filePath, metadata, tempDir: '' };
      return desktopApi?.youtubeUploadVideoFromFilePath?.(request, 'upload' as never);
    }, mp4.filePath);
    // The server's `id` is the number of bytes in the body, which holds the metadata besides the
    // file and so must exceed 3,221,225,472. Without an id the comparison is made with NaN and
    // fails, which the negation turns into the error as well.
    if (!(Number(video?.id) > VIDEO_BYTES)) throw new Error('The video did not arrive whole.');
    report('a video of 3 GB', performance.now() - startedAt, {
      yardstick: await loopback(VIDEO_BYTES),
    });
    report('  peak memory of the desktop process', memoryOf(program.pid, 'VmHWM'), {
      unit: 'MB',
      yardstick: { name: 'before the upload', value: before },
    });
  } finally {
    // The program has to end before the folder is removed, since it keeps its temporary files
    // there.
    await program.stop();
    server.close();
    rmSync(folder, { recursive: true, force: true, maxRetries: 10 });
  }
}
