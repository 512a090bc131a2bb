/*
 * Mounts the publish dialogs in a browser and drives them with clicks and typed text, while a
 * stubbed desktopApi answers in place of the services. The session, the language and the hub are
 * shared by the tests, so ann is signed in anew before each one and the stubs are removed after
 * it. A dialog test puts its stub in place before it renders. The last test has no dialog: it
 * calls the YouTube handler and reads the stored guide back.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { getGuideById, addOrUpdateGuide } from '#page/guides/store';
import { ownNotifications } from '#page/hub/jobs/notifications';
import { changeHub } from '#page/hub/store';
import { updateSession } from '#page/session/session';
import { pretendSignIn, testAccount } from '#page/session/testing/sign-in';
import { closeAllModals, currentModal } from '#page/ui/overlays/modals';
import '#page/ui/theme.css';
import { setLanguage } from '#page/ui/text/translation';
import { ConfluencePublishModal } from './confluence/ConfluencePublishModal';
import { ParentPageField } from './confluence/ParentPageField';
import { WordpressPublishModal } from './wordpress/WordpressPublishModal';
import { handleYoutubePublishSuccess } from './youtube/attach-video';

const findConfluenceSite = async () => ({ apiBase: 'https://firm.example/rest/api' });

beforeEach(() => {
  setLanguage('en');
  pretendSignIn('ann');
});
afterEach(() => void vi.unstubAllGlobals());

test('Confluence: the late answer of an earlier search is dropped', async () => {
  // Each request leaves the function that answers it here, so the test can answer the second
  // search before the first.
  const answers: ((title: string) => void)[] = [];
  const confluenceApiRequest = () =>
    new Promise((resolve) => answers.push((title) => resolve({ results: [{ id: title, title }] })));
  vi.stubGlobal('desktopApi', { findConfluenceSite, confluenceApiRequest });
  const settings = { url: 'https://firm.example', email: 'a', apiToken: 'b' };
  await render(
    <ParentPageField spaceKey="DOC" settings={settings} value={undefined} onChange={vi.fn()} />,
  );
  for (const [index, text] of ['old', 'new'].entries()) {
    await userEvent.fill(page.getByRole('textbox'), text);
    // Waiting for one request per text makes sure that two searches are under way; a field that
    // delays its requests could otherwise send only the one for "new".
    await expect.poll(() => answers).toHaveLength(index + 1);
  }
  answers[1]?.('New page');
  await expect.element(page.getByRole('button')).toHaveTextContent('New page');
  answers[0]?.('Old page');
  // The click gives the late answer time to reach the page. Without it the check below could pass
  // before a wrong title is drawn.
  await page.getByRole('textbox').click();
  await expect.element(page.getByRole('button')).toHaveTextContent('New page');
});

test('Confluence: the question about overwriting waits for a user who was locked out', async () => {
  const creation = Promise.withResolvers<never>();
  // The request with options stands for the creation of the page and stays pending until the test
  // rejects it; those without options get the list of spaces.
  const confluenceApiRequest = vi.fn(async ({ options }: { options?: object }) =>
    options ? creation.promise : { results: [{ key: 'DOC', name: 'Docs' }] },
  );
  vi.stubGlobal('desktopApi', { findConfluenceSite, confluenceApiRequest });
  const confluenceSettings = { url: 'https://firm.example', email: 'a', apiToken: 'b' };
  updateSession({ userDocument: testAccount('ann', { confluenceSettings }) });
  await render(<ConfluencePublishModal guide={sampleGuide()} allGuides={[]} onClose={vi.fn()} />);
  await page.getByLabelText('1. Select a Space').selectOptions('DOC');
  await page.getByRole('button', { name: 'Publish' }).click();
  await expect.poll(() => confluenceApiRequest.mock.lastCall?.[0].options).toBeDefined();

  changeHub({ isFullyAuthenticated: false, view: 'auth' });
  creation.reject(new Error('A page with this title already exists'));
  // A timer runs after the queued promise callbacks, so a missing modal means that the question is
  // held back, not that the failure has yet to arrive.
  await new Promise((resolve) => setTimeout(resolve));
  expect(currentModal()).toBeUndefined();
  changeHub({ isFullyAuthenticated: true, view: 'library' });
  await expect.poll(() => currentModal()?.confirmText).toBe('Yes, overwrite');
  closeAllModals();
});

test('WordPress: the dialog and the bell say how many pictures are missing, and why', async () => {
  // Used up in the order of the requests: an empty list, the refusal of the one picture, then the
  // link of the post.
  const answers = [
    [200, []],
    [500, { message: 'No space left.' }],
    [201, { link: 'https://blog.example/post' }],
  ] as const;
  const webServiceRequest = vi.fn();
  for (const [status, value] of answers) {
    const body = new TextEncoder().encode(JSON.stringify(value));
    webServiceRequest.mockResolvedValueOnce({ status, statusText: '', headers: {}, body });
  }
  vi.stubGlobal('desktopApi', { webServiceRequest });
  const wordpressSettings = { url: 'https://blog.example', username: 'a', appPassword: 'b' };
  updateSession({ userDocument: testAccount('ann', { wordpressSettings }) });
  const guide = sampleGuide({ description: '<img src="data:image/png;base64,AAAA">' });
  await render(<WordpressPublishModal guide={guide} allGuides={[]} onClose={vi.fn()} />);
  await page.getByRole('button', { name: 'Publish' }).click();
  const shortfall = '1 of 1 images could not be uploaded: WordPress API Error: No space left.';
  await expect.element(page.getByText(shortfall)).toBeVisible();
  // A missing picture doesn't fail the job: it completes, and the shortfall replaces the usual
  // success message.
  expect(ownNotifications()[0]).toMatchObject({ status: 'completed', message: shortfall });
});

test('YouTube: an unreadable video gives the new first step an intro slide, at one index in both lists', async () => {
  // The lists start with unequal lengths, 0 and 1. An index taken from the frames alone would be 0
  // and hit the stray picture, so the slide belongs at 1 in both.
  const guide = sampleGuide({ userId: 'ann', frames: [], renderedFrames: [new Blob(['stray'])] });
  await addOrUpdateGuide(guide);
  await handleYoutubePublishSuccess(guide.id, 'abcDEF12345', '/missing.mp4', 'ann');
  const stored = await getGuideById(guide.id);
  expect(stored?.steps[0]).toMatchObject({
    title: guide.title,
    youtubeVideoId: 'abcDEF12345',
    frameIndex: 1,
  });
  expect([stored?.frames[1]?.sourceImage.type, stored?.renderedFrames[1]?.type]).toEqual([
    'image/png',
    'image/png',
  ]);
  expect(ownNotifications()[0]?.title).toBe('Video attached to guide');
});
