import { readFileSync } from 'node:fs';
import type * as Load from '#page/create/testing/generation-load';
import { injectModule } from '../../e2e/support/inject-module';
import { startRecording } from '../../e2e/support/recorder';
import { launchSignedIn, type SignedIn } from '../../e2e/support/signed-in';
import { peaksOf, reportPeaks } from '../support/processes';
import { report } from '../support/report';

const pictures = 5;
const smallMegabytes = 10;
const largeMegabytes = 700;
/** How much longer the large recording may take. */
const extraMs = 1000;
const video = readFileSync('desktop/media/testing/recordings/still.webm');

/** Measures the time from "Finish" to the first picture of the guide, and the memory that a large video takes. */
export default async function measure(): Promise<void> {
  const signedIn = await launchSignedIn();
  try {
    await deliver(signedIn, smallMegabytes);
    const small = await deliver(signedIn, smallMegabytes);
    const before = peaksOf(signedIn.program);
    const large = await deliver(signedIn, largeMegabytes);
    report(`"Finish" to the first picture with ${largeMegabytes} MB of video`, large, {
      limit: small + extraMs,
      yardstick: { name: `with ${smallMegabytes} MB`, value: small },
    });
    reportPeaks(signedIn.program, before);
  } finally {
    await signedIn.stop();
  }
}

async function deliver({ program, page, person }: SignedIn, megabytes: number): Promise<number> {
  const recorder = await startRecording(program, 'screen:');
  const load = 'page/create/testing/generation-load.ts';
  const { prepareRecording, sendRecording } = await injectModule<typeof Load>(recorder, load);
  const id = await prepareRecording(person.uid, pictures, [...video], megabytes);
  const shownAt = page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        const check = () => {
          const step = document.querySelector('[data-step-card]');
          // Pictures load only when they are in view.
          step?.scrollIntoView();
          if (step?.querySelector('img')?.naturalWidth) resolve(Date.now());
          else requestAnimationFrame(check);
        };
        check();
      }),
  );
  const startedAt = await sendRecording(id);
  const took = (await shownAt) - startedAt;
  // Brings back the header, from which the next recording starts.
  await page.getByRole('button', { name: 'Back to Library' }).first().focus();
  return took;
}
