/*
 * Plays the use of Google Drive against a local service that can hold, fail or lose chosen
 * requests. The tests cover signing in and out, copying a guide between two computers, conflicts
 * between copies, edits made during a transfer, and copies that arrive while someone types. Two
 * computers are two programs with the same service and folder, so they meet only through the files
 * there. Where timing matters, a request is held before the click that causes it, the test acts,
 * and then releases it.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { pack } from '#page/guides/testing/packed';
import { startGoogle } from '../../standin/google/service';
import { recordedSteps, startSignedIn, waitForView } from '../support/fixture';
import { answerConsent, connectDrive, openDriveCard, pressIn } from '../support/google';
import type { SignedInOptions } from '../support/signed-in';

/**
 * The second text holds an apostrophe and a single backslash, both of which need escaping in a
 * Drive search.
 */
async function startWithFolder() {
  const google = await startGoogle();
  onTestFinished(google.close);
  return { google, folder: google.addFolder('Team guides', "team's\\folder") };
}

test('signing in and picking a folder outlast a restart, and leave no token behind', async () => {
  const { google } = await startWithFolder();
  const { program, page, restart } = await startSignedIn({ env: google.env });
  const press = pressIn(program, page);
  await openDriveCard(program, page);
  await press('Sign in with Google');
  // Consent is refused once, to show that signing in can be tried again afterwards.
  await answerConsent(program, 'Deny');
  await press('Sign in with Google');
  await answerConsent(program, 'Allow');
  await page.getByText('ane@example.com').waitFor();

  await press('Select Drive Folder');
  const picker = await program.page('picker.html');
  const choice = picker.getByRole('button', { name: 'Team guides' });
  await choice.waitFor();
  // The picker's page gets a single function of the bridge, the one that reports the choice.
  expect(await picker.evaluate('Object.keys(desktopApi)')).toEqual(['sendPickerResult']);
  await program.click(choice);
  await page.getByText('Team guides').waitFor();

  const cloudFolder = join(program.userData, 'cloud');
  // Joins the contents of the files directly in the folder and skips subfolders. Latin-1 turns
  // every byte into one character, so binary files can be searched for plain text too.
  const readCloud = () =>
    readdirSync(cloudFolder, { withFileTypes: true })
      .filter((entry) => entry.isFile())
      .map(({ name }) => readFileSync(join(cloudFolder, name), 'latin1'))
      .join();
  // Waits until the chosen folder has been written, or the search for secrets below could pass on
  // files that are not there yet.
  await expect.poll(() => readCloud().includes('Team guides')).toBe(true);
  const preferences = () =>
    readFileSync(join(program.userData, 'veldo-user-preferences.json'), 'utf8');
  // An entry for the refresh token must exist, though none of the account's secrets may be
  // readable in it.
  expect(preferences()).toContain('google-refresh-token');
  const traces = preferences() + program.output + readCloud();
  expect(google.accounts.secrets.filter((secret) => traces.includes(secret))).toEqual([]);

  // A restart gives a new page. The earlier page and its press helper belong to the old one, so
  // new ones are used from here on.
  const restarted = await restart();
  await restarted.getByRole('button', { name: /^Cloud/ }).waitFor();
  await openDriveCard(program, restarted);
  await pressIn(program, restarted)('Sign Out');
  // Signing out empties the preferences and, as its last request, revokes the access at the
  // service.
  await expect.poll(preferences).toBe('{}');
  await expect.poll(() => google.requests.at(-1)).toMatch(/^POST \/revoke/);
});

test('two machines share a guide through one folder', async () => {
  const { google, folder } = await startWithFolder();
  // Every request needs a renewed token.
  google.accounts.tokenLifetime = 60;
  const options = { env: google.env, user: { googleDriveFolder: folder } };
  // The quotation marks in the file name must survive both directions; the name is compared after
  // the download.
  const video = new File(['moving pictures'], 'take "1".webm', { type: 'video/webm' });
  // The tag has 80 characters but takes 160 bytes in UTF-8, and has to come back whole.
  const draft = { title: 'Invoices', tags: ['ñ'.repeat(80)], steps: recordedSteps(2) };
  const guides = [{ ...draft, videoFiles: [video], videoNames: ['First take'] }];
  const [home, office] = await Promise.all([
    startSignedIn({ ...options, guides }),
    startSignedIn(options),
  ]);
  const atHome = pressIn(home.program, home.page);
  const atOffice = pressIn(office.program, office.page);
  const copies = () => google.drive.filesOfType('application/json');
  // Reads the titles from the properties of the files, not from their contents. The length of the
  // list also shows whether an upload made a second file.
  const titles = () => copies().map((file) => file.appProperties?.guideTitle);
  // Selects the old title before typing, and the line break at the end confirms the new one.
  const rename = async ({ program, page }: typeof home, from: string, to: string) => {
    await program.click(page.getByRole('heading', { name: from, level: 1 }));
    await program.press('ctrl+a');
    await program.type(`${to}\n`);
  };

  // An edit during a slow upload survives it, and goes along.
  await connectDrive(home.program, home.page);
  await home.openGuide('Invoices');
  // The hold is set before the upload is started, or the request could slip through.
  const upload = google.hold(/^POST \/upload/);
  await atHome('Cloud');
  await home.program.click(home.page.getByRole('menuitem', { name: 'Upload local to Cloud' }));
  await atHome('Continue in background');
  // The heading is clicked with the mouse next, so the dialog has to be gone first.
  await home.page.getByRole('dialog').waitFor({ state: 'detached' });
  await rename(home, 'Invoices', 'Typed meanwhile');
  upload.release();
  await home.page.getByText('This document is uploaded to the cloud.').waitFor();
  // The title typed during the upload is still stored, now together with the id of the file in
  // Drive.
  expect(await home.storedGuide('guide_1')).toMatchObject({
    title: 'Typed meanwhile',
    driveFileId: copies()[0]?.id,
  });

  await connectDrive(office.program, office.page);
  await office.program.click(office.page.getByRole('button', { name: /^Cloud/ }));
  await office.openGuide('Typed meanwhile');
  await office.page.getByText('You are in read-only mode.').waitFor();
  // Opening a guide from the cloud only shows it; nothing is stored on this computer until it is
  // imported.
  expect(await office.storedGuide('guide_1')).toBeNull();
  await atOffice('Import to library to edit');
  await office.page.getByText('This document is uploaded to the cloud.').waitFor();
  const fetched = await office.storedGuide('guide_1');
  // The empty objects replace the draft's steps, so just their number is checked here. The
  // pictures are compared in packed form below.
  expect(fetched).toMatchObject({
    ...draft,
    title: 'Typed meanwhile',
    videoNames: ['First take'],
    steps: [{}, {}],
  });
  expect(await pack(fetched?.frames)).toEqual(
    await pack((await home.storedGuide('guide_1'))?.frames),
  );
  const [fetchedVideo] = fetched?.videoFiles ?? [];
  // Gives false if no file came back, which then fails the comparison with the name and text.
  expect(fetchedVideo instanceof File && [fetchedVideo.name, await fetchedVideo.text()]).toEqual([
    video.name,
    'moving pictures',
  ]);

  await rename(office, 'Typed meanwhile', 'From the office');
  await atOffice('Upload local to cloud');
  await atOffice('Overwrite');
  // A single title means that the existing file was replaced, with no second one beside it.
  await expect.poll(titles).toEqual(['From the office']);

  await atHome('Download from cloud');
  await atHome('Overwrite');
  await home.page.getByRole('heading', { name: 'From the office', level: 1 }).waitFor();
  await waitForView(home.page, 'viewer');

  // Both files are deleted in Drive, and made anew.
  for (const { id } of [...copies(), ...google.drive.filesOfType('video/')])
    google.drive.files.delete(id);
  // With the files gone there is nothing to overwrite, so this upload goes on without that
  // question.
  await atHome('Upload local to cloud');
  await expect.poll(titles).toEqual(['From the office']);
  expect(google.drive.filesOfType('video/')).toMatchObject([{ parents: [folder.id] }]);
});

/** Starts both computers of a user who has chosen the folder; only the first has the guides. */
async function startTwoComputers(options: SignedInOptions) {
  const { google, folder } = await startWithFolder();
  const shared = { env: google.env, user: { googleDriveFolder: folder } };
  // Own options are added to the shared ones and win over them. Drive is connected before the
  // helpers are returned, so a test can start copying at once.
  const start = async (own: SignedInOptions = {}) => {
    const signedIn = await startSignedIn({ ...shared, ...own });
    const { program } = signedIn;
    await connectDrive(program, signedIn.page);
    return {
      ...signedIn,
      // Asks for the current page on each call, so the helpers go on working after a restart, when
      // a page kept from before would be stale.
      press: async (name: string) => pressIn(program, await program.page())(name),
      openCloud: async () =>
        program.click((await program.page()).getByRole('button', { name: /^Cloud/ })),
      rename: async (from: string, to: string) => {
        const page = await program.page();
        await program.click(page.getByRole('heading', { name: from, level: 1 }));
        await program.press('ctrl+a');
        await program.type(`${to}\n`);
        // Returning only when the new heading is shown keeps the next step from running with the
        // old title.
        await page.getByRole('heading', { name: to, level: 1 }).waitFor();
      },
      sees: async (text: string) => (await program.page()).getByText(text).first().waitFor(),
    };
  };
  // Both programs start at the same time, and only the first gets the options of the test.
  const [home, office] = await Promise.all([start(options), start()]);
  const copies = () => google.drive.filesOfType('application/json');
  const titles = () => copies().map((file) => file.appProperties?.guideTitle);
  return { google, home, office, copies, titles };
}

test('an upload replaces no newer copy unasked, whatever becomes of the list', async () => {
  const guides = [{ title: 'Invoices' }];
  const { google, home, office, copies, titles } = await startTwoComputers({ guides });
  // The office loads the list while the folder is still empty, so it has to learn of the guide
  // later.
  await office.openCloud();
  await office.sees('There are no guides in your Drive folder.');

  // The first upload arrives, but not its answer.
  google.loseAnswer(/^POST \/upload/);
  await home.openGuide('Invoices');
  await home.press('Cloud');
  const upload = home.page.getByRole('menuitem', { name: 'Upload local to Cloud' });
  await home.program.click(upload);
  // The file is in Drive, but without an answer the program can only report a failure.
  await home.sees('Sync failed: Invoices');
  await home.press('Cloud');
  await home.program.click(upload);
  // The second try finds the file of the first and asks before replacing it. One title afterwards
  // proves that no duplicate was made.
  await home.press('Overwrite');
  await home.sees('This document is uploaded to the cloud.');
  expect(titles()).toEqual(['Invoices']);

  await office.openCloud();
  await office.openGuide('Invoices');
  await office.press('Import to library to edit');
  await office.sees('This document is uploaded to the cloud.');
  await office.rename('Invoices', 'From the office');
  await office.press('Upload local to cloud');
  await office.press('Overwrite');
  await expect.poll(titles).toEqual(['From the office']);

  // Tells two kinds of search apart by whether guide_1 occurs in the address: without it the
  // request is for the whole list, with it for this one guide. Each kind can then fail by itself.
  const list = /^GET \/drive\/v3\/files\?(?!.*guide_1)/;
  const lookup = /^GET \/drive\/v3\/files\?.*guide_1/;
  // The answer promises 1000 bytes, but the body has 11 and the connection closes, so it breaks
  // off in the middle of the JSON.
  const headers = { 'Content-Length': '1000', Connection: 'close' };
  const brokenOff = { status: 200, headers, body: '{"files": [' };
  // The first round, with undefined, delays the list; the other three make it fail with an error
  // status, a lost connection or a broken answer.
  for (const failure of [undefined, 500, 'disconnect', brokenOff] as const) {
    // The list is requested after the restart, so the delay or failure has to be in place before
    // it.
    const slow = failure ? undefined : google.hold(list);
    if (failure) google.fail(list, failure);
    await home.restart();
    // In the first round the guide is opened while the list is still on its way, and stays so
    // until the end of the round.
    await slow?.arrived;
    await home.openGuide('Invoices');
    if (failure) {
      // If the newer copy cannot be looked up, the upload must fail and not go ahead.
      google.fail(lookup, failure);
      await home.press('Upload local to cloud');
      await home.sees('Sync failed: Invoices');
    }
    await home.press('Upload local to cloud');
    // The question appears even though home never got a usable list. Cancelling leaves the
    // office's version in Drive.
    await home.press('Cancel');
    expect(titles()).toEqual(['From the office']);
    slow?.release();
  }

  // Both are linked to a file that has gone from Drive.
  for (const { id } of copies()) google.drive.files.delete(id);
  // No question is asked here, because the file that home knew is gone and no other has taken its
  // place.
  await home.press('Upload local to cloud');
  await expect.poll(titles).toEqual(['Invoices']);
  // The office still links to the deleted file, but home has just made a new one. It must be found
  // and asked about, and the single title shows that it was replaced.
  await office.press('Upload local to cloud');
  await office.press('Overwrite');
  await expect.poll(titles).toEqual(['From the office']);
});

test('while a guide is copied, a new title is not lost, and a deleted video does not reach the other computer', async () => {
  const recording = new File(['moving pictures'], 'take.webm', { type: 'video/webm' });
  const { google, home, office, copies } = await startTwoComputers({
    guides: [{ title: 'Invoices', folderId: 'finance', videoFiles: [recording] }],
    folders: [{ id: 'finance', name: 'Finance' }],
  });
  // Parses the contents of the first guide file, where the link to a video would be found as well
  // as the title.
  const copied = () => JSON.parse(google.drive.contentOf(copies()[0]?.id ?? '').toString());
  await home.openGuide('Invoices');
  const video = google.hold(/^POST \/upload/);
  await home.press('Cloud');
  await home.program.click(home.page.getByRole('menuitem', { name: 'Upload local to Cloud' }));
  // The video must already be on its way when it is deleted, so the test waits for the request to
  // reach the service.
  await video.arrived;
  await home.press('Continue in background');
  await home.page.getByRole('dialog').waitFor({ state: 'detached' });
  await home.rename('Invoices', 'Saved meanwhile');
  const videos = home.page.getByRole('region', { name: 'Videos' });
  // The mouse needs the button in view, so the section is scrolled to the middle first.
  await videos.evaluate((section) => section.scrollIntoView({ block: 'center' }));
  await home.program.click(videos.getByRole('button', { name: 'Delete', exact: true }));
  await home.press('Yes, delete');
  // The deletion has to be stored before the upload may continue; otherwise the order of the two
  // would be left to chance.
  await expect.poll(async () => (await home.storedGuide('guide_1'))?.videoFiles).toEqual([]);
  video.release();
  await home.sees('This document is uploaded to the cloud.');
  expect(copied()).toMatchObject({ title: 'Saved meanwhile' });
  // The copy must not refer to the video, although its upload had begun before the deletion.
  expect(copied().driveVideoFileId).toBeUndefined();

  await office.openCloud();
  await office.openGuide('Saved meanwhile');
  await office.press('Import to library to edit');
  await office.sees('This document is uploaded to the cloud.');
  const imported = await office.storedGuide('guide_1');
  // A missing list counts as empty. A missing guide would still be noticed, as its folder below
  // would be undefined and not null.
  expect(imported?.videoFiles ?? []).toEqual([]);
  // The folder exists at home only.
  expect(imported?.folderId).toBeNull();
  await office.rename('Saved meanwhile', 'From the office');
  await office.press('Upload local to cloud');
  await office.press('Overwrite');
  await expect.poll(() => copied().title).toBe('From the office');

  // Requests with alt=media fetch the contents of a file, so this holds the download itself and
  // not the searches before it.
  const download = google.hold(/alt=media/);
  await home.press('Download from cloud');
  await home.press('Overwrite');
  await download.arrived;
  await home.press('Continue in background');
  await home.page.getByRole('dialog').waitFor({ state: 'detached' });
  await home.rename('Saved meanwhile', 'Typed meanwhile');
  download.release();
  // Overwriting was agreed to before the title changed, so the program asks once more when the
  // copy arrives. Cancelling keeps what was typed.
  await home.press('Cancel');
  expect(await home.storedGuide('guide_1')).toMatchObject({ title: 'Typed meanwhile' });

  // With nothing typed in between, the same download now goes through. It brings the office's
  // title but leaves the guide in home's own folder.
  await home.press('Download from cloud');
  await home.press('Overwrite');
  await home.page.getByRole('heading', { name: 'From the office', level: 1 }).waitFor();
  expect(await home.storedGuide('guide_1')).toMatchObject({
    title: 'From the office',
    folderId: 'finance',
  });
});

test('a copy that arrives takes no letter from whoever is typing, and waits under the bell', async () => {
  const { google, folder } = await startWithFolder();
  // Puts a colleague's guide straight into Drive and returns the file, whose id can link a local
  // guide to it. Receipts exists only there; Invoices is also stored locally, under its older
  // title.
  const copyOf = (id: string, title: string) =>
    google.drive.put(
      { name: `${id}.json`, parents: [folder.id], appProperties: { guideTitle: title } },
      JSON.stringify({ id, userId: 'colleague', title, steps: [] }),
    );
  copyOf('receipts', 'Receipts');
  const { program, page, openGuide } = await startSignedIn({
    env: google.env,
    user: { googleDriveFolder: folder },
    guides: [
      { title: 'Notes' },
      { id: 'invoices', title: 'Invoices', driveFileId: copyOf('invoices', 'New invoices').id },
    ],
  });
  await connectDrive(program, page);
  const press = pressIn(program, page);
  const heading = (name: string) => page.getByRole('heading', { name, level: 1 });
  const search = page.getByPlaceholder('Search guides...');

  /** Types long enough for the copy to arrive meanwhile. */
  const typeMeanwhile = async (download: ReturnType<typeof google.hold>) => {
    // The download is released before the fourth of 30 words, so 27 words are typed while the copy
    // can arrive.
    const words = Array.from({ length: 30 }, (_, index) => `word${index} `);
    for (const [index, word] of words.entries()) {
      if (index === 3) download.release();
      await program.type(word);
    }
    // The focused field must hold every word. Had the arriving copy taken the focus or replaced
    // the view, letters would be missing or no field would be found.
    expect(await page.locator('input:focus').inputValue()).toBe(words.join(''));
  };
  const openFromBell = async () => {
    // The progress bar goes away when the transfer has ended, and only then is the notice looked
    // for.
    await page.getByRole('progressbar').waitFor({ state: 'detached' });
    await press('Notifications');
    // The preview and the import are announced under the same name, so the second call can find
    // two notices and takes the first.
    await program.click(page.getByRole('button', { name: 'Downloaded: Receipts' }).first());
  };

  // A preview, while a title is typed.
  await program.click(page.getByRole('button', { name: /^Cloud/ }));
  const preview = google.hold(/alt=media/);
  await press('Receipts');
  await press('Continue in background');
  // Leaves the cloud list for another guide, so the preview arrives while its title is being
  // replaced.
  await program.click(page.getByRole('button', { name: /^All guides/ }));
  await openGuide('Notes');
  await program.click(heading('Notes'));
  await program.press('ctrl+a');
  await typeMeanwhile(preview);
  await openFromBell();
  // The notice of a preview leads to the cloud copy, which cannot be edited.
  await page.getByText('You are in read-only mode.').waitFor();

  // An import, while the library is searched.
  const imported = google.hold(/alt=media/);
  // Importing fetches the contents again, so it needs a hold of its own.
  await press('Import to library to edit');
  await press('Continue in background');
  await press('Back to Library');
  await program.click(search);
  await typeMeanwhile(imported);
  await openFromBell();
  // After the import the notice opens the guide as one of the library, linked to its copy in
  // Drive.
  await page.getByText('This document is uploaded to the cloud.').waitFor();

  // The new version of the open guide, which waits until the search is left.
  await press('Back to Library');
  await openGuide('Invoices');
  const replacement = google.hold(/alt=media/);
  await press('Download from cloud');
  await press('Overwrite');
  await press('Continue in background');
  // The guide stays open while the search field has the focus, which is what its new version has
  // to wait for.
  await program.click(search);
  await typeMeanwhile(replacement);
  // The bell is not needed this time: once the search is left, the new title appears in the open
  // guide.
  await program.press('Escape', 'Escape');
  await heading('New invoices').waitFor();
});
