import { startScriptedAi } from '#standin/ai/service';
import { injectModule } from '../../e2e/support/inject-module';
import { startRecording } from '../../e2e/support/recorder';
import { launchSignedIn } from '../../e2e/support/signed-in';
import { report, type Timing } from '../support/report';

const PICTURES = 100;
const PAUSE_LIMIT_MS = 100;
const LOAD = 'page/create/testing/generation-load.ts';

interface GenerationLoad {
  sendRecording: (userId: string, count: number) => void;
  timeGeneration: () => Timing;
  timeBareEncoding: (count: number) => Timing;
}

/** From a recording's arrival to its stored guide, in the running program, with a service that answers at once. */
export default async function generation(): Promise<void> {
  const ai = await startScriptedAi();
  const { program, page, person, stop } = await launchSignedIn({ env: ai.env });
  try {
    const main = await injectModule<GenerationLoad>(page, LOAD);
    const bare = await main.timeBareEncoding(PICTURES);
    const recorder = await injectModule<GenerationLoad>(
      await startRecording(program, 'screen:'),
      LOAD,
    );
    const [{ took, pause }] = await Promise.all([
      main.timeGeneration(),
      recorder.sendRecording(person.uid, PICTURES),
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
