import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { auth, firestore, openClient } from '#cloud/server/testing/client';
import { json } from '#standin/google/http';
import { recordedSteps, startSignedIn } from '../support/fixture';
import { answerConsent, closeSettings, pressIn } from '../support/google';
import { password } from '../support/person';
import { chooseTarget, goToCard, signInToSharePoint, startTargets } from '../support/publishing';

const title = 'Счёт "A"; año';

test('a guide is published to WordPress, Confluence, FTP and SharePoint', async () => {
  const targets = await startTargets();
  onTestFinished(targets.close);
  const { wordpress, confluence, ftp, microsoft } = targets;
  // The third step names frame 0 again. WordPress counts three images for the three steps, while
  // Confluence and SharePoint end up with two files.
  const steps = [...recordedSteps(2), { title: 'Again', description: '<hr>a<br>b', frameIndex: 0 }];
  const { program, page, person, openGuide } = await startSignedIn({
    env: targets.env,
    user: { ...targets.user, role: 'admin', wordpressSettings: { url: wordpress.settings.url } },
    guides: [{ title, steps, includeIndex: true }],
  });
  const press = pressIn(program, page);
  const success = page.getByRole('heading', { name: 'Published Successfully!' });
  const closeAfterSuccess = () => success.waitFor().then(() => press('Close'));
  await openGuide(title);

  // WordPress: set up, deployed to a colleague before it is saved, and published with one refused picture.
  const cloud = openClient(await page.evaluate('veldoConfiguration'));
  onTestFinished(() => cloud.close());
  await auth.signInWithEmailAndPassword(cloud.accounts, person.email, password);
  const colleague = firestore.doc(cloud.database, 'users', 'bob');
  // The stale entry shows whether deploying replaces the settings as a whole: the exact comparison
  // below would fail if it were merged in.
  await firestore.setDoc(colleague, {
    id: 'bob',
    role: 'user',
    createdBy: person.uid,
    wordpressSettings: { stale: true },
  });
  await goToCard(program, page, 'WordPress');
  await page.getByLabel('Username').fill(wordpress.settings.username);
  await page.getByLabel('Application Password').fill(wordpress.settings.appPassword);
  // The first press opens a dialog whose confirming button has the same name. Waiting for the
  // heading makes sure that the second press finds the dialog open.
  await press('Deploy Integration');
  await page.getByRole('heading', { name: 'Deploy Integration: WordPress' }).waitFor();
  await press('Deploy Integration');
  await page.getByText('Integration deployed to all users.').waitFor();
  const deployed = (await firestore.getDoc(colleague)).get('wordpressSettings');
  expect(deployed).toEqual({
    ...wordpress.settings,
    appPassword: expect.stringMatching(/^sealed:/),
  });
  await press('Save WordPress Settings');
  await page.getByText('WordPress integration saved').waitFor();
  expect(JSON.stringify(await person.read())).not.toContain(wordpress.settings.appPassword);
  await closeSettings(program, page);

  await chooseTarget(program, page, 'WordPress');
  await page.getByLabel('Add new category').fill('R&D');
  await press('Create');
  await page.getByRole('button', { name: 'R&D', pressed: true }).waitFor();
  // Hits the first picture alone: images 2 and 3 still arrive, and the post is published with an
  // error text in place of the first.
  wordpress.fail(/media/, 500);
  await press('Publish');
  await success.waitFor();
  await page
    .getByText('1 of 3 images could not be uploaded: WordPress API Error: Refused on demand')
    .waitFor();
  // Changed settings reload the categories, but must not bring the form back.
  await person.change({ wordpressSettings: deployed });
  // One GET for the first load of the categories and one for the reload. Waiting for the second
  // ensures that the reload has been requested before "View Post" is pressed.
  await expect
    .poll(() => wordpress.requests.filter((line) => line.startsWith('GET')))
    .toHaveLength(2);
  await press('View Post');
  await press('Close');
  // Cyrillic letters drop out of the picture names and "ñ" becomes "n". The numbers follow the
  // position in the guide, so the refused image leaves a gap at 1.
  expect(wordpress.media).toEqual([2, 3].map((number) => `guide-__A__ano-image-${number}.jpg`));
  expect(wordpress.posts).toMatchObject([{ title, status: 'publish', categories: [2] }]);
  expect(wordpress.posts[0]?.content).toContain('alt="[Error: Image could not be uploaded] ');
  expect(wordpress.posts[0]?.content).not.toContain('>link<');
  expect(wordpress.posts[0]?.content).toContain('max-width: 100%');

  // Confluence: a refused picture ends it, and the second attempt overwrites the page that it left.
  await chooseTarget(program, page, 'Confluence');
  await page.getByLabel('1. Select a Space').selectOption('Documentation');
  await page.getByLabel('2. Parent Page').fill('Hand');
  await press('Handbook');
  confluence.fail(/step_2/, 413);
  await press('Publish');
  await page.getByRole('dialog').getByText('(HTTP 413)').waitFor();
  await press('Close');
  await chooseTarget(program, page, 'Confluence');
  await page.getByLabel('1. Select a Space').selectOption('Documentation');
  await press('Publish');
  await press('Yes, overwrite');
  await press('View Page');
  await press('Close');
  // The second attempt chose no parent page, yet the page is still under the one picked in the
  // first attempt.
  expect(confluence.pages.at(-1)).toMatchObject({ title, parentId: '1', version: 2 });
  // The picture of step 1 was sent in both attempts and has two entries. That of step 2 was
  // refused at first and has one.
  expect(
    [...(confluence.pages.at(-1)?.attachments.values() ?? [])].map(({ length }) => length),
  ).toEqual([2, 1]);
  await expect
    .poll(() => program.opened())
    .toEqual([`${wordpress.origin}/?p=1`, `${confluence.origin}/wiki/display/DOC/3`]);

  // Choosing FTP starts the upload at once, without a form or a press on "Publish".
  await chooseTarget(program, page, 'FTP');
  await closeAfterSuccess();
  // The file name keeps its Cyrillic letters and "ñ", loses the quotes and gets underscores for
  // spaces. The pattern is anchored at both ends, so a file cut short would not match.
  expect(readFileSync(join(ftp.folder, 'Счёт_A;_año.html'), 'utf8')).toMatch(
    /^<!doctype html>.*Step 2.*<\/html>\s*$/is,
  );

  await goToCard(program, page, 'SharePoint');
  await signInToSharePoint(program, page);
  await closeSettings(program, page);
  microsoft.fail(/SiteAssets/, 507);
  await chooseTarget(program, page, 'SharePoint');
  await page.getByRole('dialog').getByText('Upload image failed: 507').waitFor();
  await press('Close');
  await chooseTarget(program, page, 'SharePoint');
  await closeAfterSuccess();
  expect(microsoft.files.size).toBe(2);
  // Exactly one page: the attempt that ended at the refused picture left none behind.
  expect(microsoft.pages).toMatchObject([{ isPublished: true, fields: { title } }]);

  const secrets = [
    wordpress.settings.appPassword,
    confluence.settings.apiToken,
    ftp.settings.pass,
    ...microsoft.identity.secrets,
  ];
  const visible = program.output + JSON.stringify(await person.read());
  // Filtering, instead of testing for a match, makes a failure print which secrets were found.
  expect(secrets.filter((secret) => visible.includes(secret))).toEqual([]);
});

test('a slide video is uploaded to YouTube, and becomes the first step', async () => {
  const targets = await startTargets();
  onTestFinished(targets.close);
  const { google } = targets;
  const { program, page, person, openGuide, storedGuide } = await startSignedIn({
    env: targets.env,
    guides: [{ title, description: '<p>A &amp; B</p>', tags: ['one'], steps: recordedSteps(1) }],
  });
  const press = pressIn(program, page);
  await openGuide(title);
  await goToCard(program, page, 'YouTube');
  await press('Sign in with Google for YouTube');
  await answerConsent(program, 'Allow');
  await page.getByText('ane@example.com').waitFor();
  await closeSettings(program, page);

  await chooseTarget(program, page, 'YouTube');
  // Narration is on until this click. With it off, the slider sets how long each step lasts, and
  // one second keeps the video short.
  await program.click(page.getByRole('switch', { name: 'AI Neural Voice Narration' }));
  await page.getByRole('slider', { name: 'Seconds per step:' }).fill('1');
  await press('Generate Video Slides');
  // The field appears once the video has been made, hence the long timeout. The stray spaces and
  // the empty entry must vanish: the upload carries "one" and "two".
  await page.getByLabel('Tags (comma separated)').fill(' one, ,two ', { timeout: 180_000 });
  await program.click(page.getByRole('switch', { name: 'Publish and add video to document' }));
  google.fail(
    /youtube/,
    json({ error: { message: 'The user has exceeded the number of videos.' } }, 400),
  );
  await press('Confirm and Publish to YouTube');
  await page.getByRole('alert').getByText('YouTube upload limit reached').waitFor();
  await press('Retry');

  // Armed before the press, so that the request cannot slip past. The dialog is closed while the
  // upload is held, which shows that the upload goes on without it.
  const upload = google.hold(/youtube/);
  await press('Confirm and Publish to YouTube');
  await upload.arrived;
  await press('Close');
  upload.release();
  await page.getByText('Video tutorial completo.').waitFor();
  // The description arrives as plain text, with its tags removed and "&amp;" decoded. A single
  // entry also shows that the refused upload left no video.
  expect(google.videos).toMatchObject([
    {
      metadata: {
        snippet: { title, description: 'A & B', tags: ['one', 'two'] },
        status: { privacyStatus: 'private' },
      },
    },
  ]);
  await expect
    .poll(async () => (await storedGuide(title))?.steps[0])
    .toMatchObject({ youtubeVideoId: google.videos[0]?.id, frameIndex: 1 });
  await press('Notifications');
  // Counting does not wait, so the notifications have to be on screen before the absence of "Not
  // saved yet" means anything.
  await page.getByText(/^Export completed/).waitFor();
  expect(await page.getByText('Not saved yet').count()).toBe(0);
  const visible = program.output + JSON.stringify(await person.read());
  expect([...google.accounts.secrets].filter((secret) => visible.includes(secret))).toEqual([]);
});
