import { setTimeout as sleep } from 'node:timers/promises';
import { injectModule } from '../../e2e/support/inject-module';
import { startRecording } from '../../e2e/support/recorder';
import { launchSignedIn } from '../../e2e/support/signed-in';
import { loopback } from '../support/bare-work';
import { processesOf, type ProcessUsage } from '../support/processes';
import { report } from '../support/report';

const pictures = 100;
const videoMegabytes = 200;
const megabyte = 1024 * 1024;
const timeoutMs = 120_000;

interface LargeRecording {
  prepare: (pictures: number, videoMegabytes: number) => number;
  deliver: () => number;
}

/** Measures how long a large recording takes to reach the main window, and the peak memory of both pages. */
export default async function measure(): Promise<void> {
  const { program, page, stop } = await launchSignedIn();
  try {
    const recorder = await startRecording(program, 'screen:');
    const module = 'page/recorder/testing/large-recording.ts';
    const { prepare, deliver } = await injectModule<LargeRecording>(recorder, module);
    const pictureBytes = await prepare(pictures, videoMegabytes);
    const bytes = pictures * pictureBytes + videoMegabytes * megabyte;
    const yardstick = await loopback(bytes);
    await page.evaluate(
      'void desktopApi.onProcessRecording(() => (window.arrivedAt = Date.now()))',
    );

    const pages = new Map<string, ProcessUsage>();
    const sample = () => {
      for (const usage of processesOf(program))
        if (usage.isPage && usage.peakMegabytes) pages.set(usage.id, usage);
    };
    const sampler = setInterval(sample, 100);
    const startedAt = await deliver();
    const arrival = page.waitForFunction(() => Reflect.get(window, 'arrivedAt'), null, {
      polling: 100,
      timeout: timeoutMs,
    });
    const arrivedAt = await arrival.finally(() => clearInterval(sampler));
    sample();
    report(
      `${pictures} pictures of ${Math.round(pictureBytes / 1024)} kB and ${videoMegabytes} MB of video, until they arrive`,
      Number(await arrivedAt.jsonValue()) - startedAt,
      { yardstick },
    );

    // The recording page is recognised by the end of its process, unless both pages share one.
    await sleep(2000);
    const running = new Set(processesOf(program).map(({ id }) => id));
    const largest = [...pages.values()].toSorted((a, b) => b.peakMegabytes - a.peakMegabytes);
    for (const { id, peakMegabytes } of largest.slice(0, 2)) {
      const name = running.has(id) ? 'a page that stays' : 'the recording page';
      report(`peak memory of ${name}`, peakMegabytes, {
        unit: 'MB',
        yardstick: { name: 'the recording', value: bytes / megabyte },
      });
    }
  } finally {
    await stop();
  }
}
