/*
 * Checks that inline pictures give way to their stored addresses while markup quoted as text stays
 * as it is.
 */
import { expect, test, vi } from 'vitest';
import { withPublicPictures } from './pictures';

const short = 'data:image/png;base64,AAAA';
const long = `${short}BBBB`;

test('each distinct picture is uploaded once, and counted with the HTML in UTF-8', async () => {
  // The `$&` must come through literally, though a plain replacement string would expand it. The
  // length tells the pictures apart: 26 for `short`, 30 for `long`.
  const upload = vi.fn(async (dataUrl: string) => ({ url: `u$&${dataUrl.length}`, size: 100 }));
  const quotedMarkup = '<code>&lt;img src="data:image/png;base64,…"&gt;</code>';
  const html = `<img src="${short}"><img alt="ñ" src="${long}"><img src="${short}">${quotedMarkup}`;

  const { htmlContent, sizeInBytes } = await withPublicPictures(html, upload);

  expect(upload.mock.calls).toEqual([[short], [long]]);
  expect(htmlContent).toBe(
    `<img src="u$&26"><img alt="ñ" src="u$&30"><img src="u$&26">${quotedMarkup}`,
  );
  // Two uploads of 100 make 200, and `ñ` counts as two bytes.
  expect(sizeInBytes).toBe(200 + new Blob([htmlContent]).size);
});

test('the first failed upload ends the publication', async () => {
  const upload = vi.fn(() => Promise.reject(new Error('Full.')));
  await expect(
    withPublicPictures(`<img src="${short}"><img src="${long}">`, upload),
  ).rejects.toThrow('Failed to upload an image during publication. Full.');
  // The second picture isn't tried.
  expect(upload).toHaveBeenCalledOnce();
});
