/*
 * Opens a guide with an empty and a long step, types in the description of each and compares the
 * median times from key press to paint. The empty step is measured first, because the limit for
 * the long one is its time plus a fixed allowance.
 */
import { randomBytes } from 'node:crypto';
import { PNG } from 'pngjs';
import { launchSignedIn, type SignedIn } from '../../e2e/support/signed-in';
import { keyPressesToPaint } from '../support/key-to-paint';
import { median, report } from '../support/report';

const LIMIT_MS = 17;

/** Key press to paint in a description of 400 words with a picture of 2 MB, against an empty one. */
export default async function measure(): Promise<void> {
  // Four sentences of ten words make 40, and the ten repeats below make 400.
  const paragraph = `<p>${'Press the button and wait until the window has closed. '.repeat(4)}</p>`;
  const description = `<p><img width="300" src="${noisePicture()}"></p>${paragraph.repeat(10)}`;
  const app = await launchSignedIn({
    guides: [
      {
        title: 'Guide',
        language: 'en-US',
        steps: [
          { title: 'Empty', description: '' },
          { title: 'Long', description },
        ],
      },
    ],
  });
  try {
    await app.openGuide('Guide');
    const empty = await typeInStep(app, 0);
    const long = await typeInStep(app, 1);
    report('key press to paint in a long description, median', long, {
      yardstick: { name: 'an empty one', value: empty },
      limit: empty + LIMIT_MS,
    });
  } finally {
    await app.stop();
  }
}

/** Noise does not compress, so 725 x 725 pixels take 2 MB. */
function noisePicture(): string {
  // Four bytes a pixel make 2,102,500 bytes; as base64 in the description they grow by a third, to
  // about 2.8 million characters.
  const png = new PNG({ width: 725, height: 725 });
  png.data = randomBytes(png.data.length);
  return `data:image/png;base64,${PNG.sync.write(png).toString('base64')}`;
}

async function typeInStep({ program, page }: SignedIn, index: number): Promise<number> {
  await program.click(page.getByRole('button', { name: 'Edit step' }).nth(index));
  await program.click(page.getByRole('textbox', { name: 'Description', exact: true }));
  // Puts the caret behind all the content, so that the letters are added at the end of the long
  // text.
  await program.press('ctrl+End');
  const paints = await keyPressesToPaint(program, page);
  // Cancelled and not saved, so that no saving of the typed letters runs into the next
  // measurement.
  await program.click(page.getByRole('button', { name: 'Cancel', exact: true }));
  return median(paints);
}
