import { readFileSync } from 'node:fs';
import { startScriptedAi } from '#standin/ai/service';
import type * as Load from '#page/create/testing/generation-load';
import { injectModule } from '../../e2e/support/inject-module';
import { startRecording } from '../../e2e/support/recorder';
import { launchSignedIn } from '../../e2e/support/signed-in';
import { report } from '../support/report';

const PICTURES = 100;
const PAUSE_LIMIT_MS = 100;
const video = readFileSync('desktop/media/testing/recordings/still.webm');
const LOAD = 'page/create/testing/generation-load.ts';

/** From a recording's arrival to its stored guide, in the running program, with a service that answers at once. */
export default async function generation(): Promise<void> {
  const ai = await startScriptedAi();
  const { program, page, person, stop } = await launchSignedIn({ env: ai.env });
  try {
    const main = await injectModule<typeof Load>(page, LOAD);
    const bare = await main.timeBareEncoding(PICTURES);
    const recorder = await injectModule<typeof Load>(
      await startRecording(program, 'screen:'),
      LOAD,
    );
    const id = await recorder.prepareRecording(person.uid, PICTURES, [...video], 1);
    const [{ took, pause }] = await Promise.all([
      main.timeGeneration(),
      recorder.sendRecording(id),
    ]);
    report(`${PICTURES} pictures of 1920x1080, arrival to stored guide`, took, {
      yardstick: { name: 'bare decoding and encoding', value: bare.took, maxRatio: 2 },
    });
    report('longest pause of the page', pause, { limit: PAUSE_LIMIT_MS });
  } finally {
    await stop();
    await ai.close();
  }
}
