/*
 * Runs the FTP, Confluence and YouTube relays against test servers and checks both what the
 * callers get and what the servers received. The four servers start while the tests are being
 * collected, serve the whole run and close after the last test. The relays are called directly,
 * not through the bridge, and share one abort signal that never fires. Since the servers keep
 * their command lists, files and attachments from test to test, some checks compare counts before
 * and after, and others rely on nothing else having been stored.
 */
import { randomBytes } from 'node:crypto';
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, describe, expect, onTestFinished, test, vi } from 'vitest';
import type { YoutubeUploadRequest } from '#bridge/publishing';
import type { FtpSettings } from '#model/account/integrations';
import { startGoogle } from '#standin/google/service';
import { startConfluence } from '#standin/publishing/confluence';
import { startFtp } from '#standin/publishing/ftp';
import { readBuildSettings } from '../../shell/settings/build-settings';
import { confluenceApiRequest, confluenceUploadAttachment } from './confluence';
import { findConfluenceSite } from './confluence-site';
import { publishViaFtp } from './ftp';
import { uploadVideo } from './youtube';

// Vitest moves this call above the imports, so the relays already load with the replaced
// `electron` module.
vi.mock('electron', () => import('#standin/electron/network/net'));

const { signal } = new AbortController();
/**
 * Awaited at the top level because the `describe` bodies and `test.each` tables below read the
 * servers' settings during collection, before a `beforeAll` hook would run.
 */
const [ftp, confluence, cloud, google] = await Promise.all([
  startFtp(),
  startConfluence('server'),
  startConfluence('cloud'),
  startGoogle(),
]);
readBuildSettings(google.env.VELDO_SETTINGS);
afterAll(() => Promise.all([ftp, confluence, cloud, google].map((server) => server.close())));

describe('FTP', () => {
  // In a URL, `#` would start a fragment and a bare `%` an escape, so this name only survives if
  // it is encoded: `#` becomes `%23` and `%` becomes `%25`.
  const fileName = 'Счёт_#1_100%.html';
  // Each case changes single fields of settings that otherwise work, so a failure can be traced to
  // the changed field.
  const publish = (change: Partial<FtpSettings>, content = '') =>
    publishViaFtp({ settings: { ...ftp.settings, ...change }, fileName, content }, signal);

  test('a file is stored in UTF-8 and replaced, and its public URL is encoded', async () => {
    // The host is typed with blanks, a scheme and a path, and must still connect. The first text
    // is the longer one, so that its tail would show up below if the second upload did not replace
    // the file entirely.
    expect(await publish({ host: ' ftp://127.0.0.1/www ' }, 'a longer first version')).toBeNull();
    const url = await publish({ publicUrl: 'https://firm.example/guides' }, 'añ');
    expect(url).toBe(`https://firm.example/guides/${encodeURIComponent(fileName)}`);
    expect(readdirSync(ftp.folder)).toEqual([fileName]);
    // The text has two characters but takes three bytes in UTF-8, so another encoding would not
    // read back the same.
    expect(readFileSync(join(ftp.folder, fileName), 'utf8')).toBe('añ');
  });

  test('a public URL can be opened, even if it was typed without a scheme', async () => {
    const url = await publish({ publicUrl: ' www.firm.example/guides/ ' });
    expect(url).toBe(`http://www.firm.example/guides/${encodeURIComponent(fileName)}`);
  });

  test.each([
    [{ pass: 'wrong' }, /^FTP Connection Failed: 530/],
    [{ remotePath: '/missing' }, /^FTP Upload Failed: 550/],
  ])('%j fails, makes no folder and still quits', async (change, message) => {
    // The command list covers all FTP tests so far, so only a rise in the number of QUITs proves
    // that this connection ended properly.
    const quits = () => ftp.commands().filter((command) => command === 'QUIT').length;
    const before = quits();
    await expect(publish(change)).rejects.toThrow(message);
    // The server may note the QUIT only after the upload has been rejected, hence the polling.
    await expect.poll(quits).toBeGreaterThan(before);
    expect(ftp.commands()).not.toContain('MKD');
  });

  // The first host has nothing between the scheme and the path. In the second case, the line break
  // would end the FTP command and send `DELE b` as one of its own.
  test.each([
    [{ host: 'ftp:///www' }, /^Invalid host provided: "ftp:\/\/\/www"\. Could not/],
    [{ remotePath: '/a\r\nDELE b' }, /^FTP Error: .*line breaks/],
  ])('%j is refused', (change, message) => expect(publish(change)).rejects.toThrow(message));
});

describe('Confluence', () => {
  const { settings } = confluence;
  const endpoint = `${settings.url}/rest/api/space`;

  // In the last case the endpoint stays on the test server while the settings name another site:
  // the login may only go to the site it belongs to.
  test.each([
    [{ apiToken: '' }, 'Missing Confluence settings (email, apiToken, url).'],
    [{ apiToken: 'wrong' }, 'Confluence API Error: Incorrect login. (HTTP 401)'],
    [{ url: 'https://firm.example' }, 'may only go to https://firm.example'],
  ])('a request with %j fails', async (change, message) => {
    const request = confluenceApiRequest(
      { endpoint, settings: { ...settings, ...change } },
      signal,
    );
    await expect(request).rejects.toThrow(message);
  });

  test('a web page, which a mistyped address may answer with, is no answer', async () => {
    // Endpoint and site are the same address here, so the request passes the check of the site and
    // it is the HTML body that leads to null.
    google.fail(/welcome/, { status: 200, body: '<title>Welcome</title>' });
    const address = `${google.origin}/welcome`;
    const request = { endpoint: address, settings: { ...settings, url: address } };
    expect(await confluenceApiRequest(request, signal)).toBeNull();
  });

  test('a server that is down is reported as Electron reports it', async () => {
    // Starting and closing a server yields an address at which nothing listens any more.
    const down = await startConfluence();
    await down.close();
    const request = confluenceApiRequest(
      { endpoint: down.settings.url, settings: down.settings },
      signal,
    );
    await expect(request).rejects.toThrow('net::ERR_CONNECTION_REFUSED');
  });

  test.each([
    ['Server', confluence],
    ['Cloud', cloud],
  ])(
    '%s: a second attachment of one name becomes a new version, and names cannot break out',
    async (_kind, { settings: login, pages }) => {
      const upload = (text: string, pageId = '1') => {
        const frameData = { bytes: new TextEncoder().encode(text), type: 'image/gif' };
        // Left in the name, the quote and the line break would end the file name inside the
        // multipart header. They are dropped, and the extension follows from the type `image/gif`.
        return confluenceUploadAttachment(
          { pageId, frameData, fileNameBase: 'a"\r\nb', settings: login },
          signal,
        );
      };
      await upload('first');
      expect(await upload('second')).toMatchObject({ fileName: 'ab.gif' });
      // Both uploads must be under one name, oldest first; two separate attachments would leave
      // just one text here.
      expect(pages[0]?.attachments.get('ab.gif')?.map(String)).toEqual(['first', 'second']);
      // Put into a path as it is, `2/../1` would resolve to page 1, and the upload would succeed
      // there.
      await expect(upload('third', '2/../1')).rejects.toThrow(
        /^Confluence upload error: .* \(HTTP/,
      );
    },
  );

  test('Cloud tells why it refuses a request, in either of its formats', async () => {
    const request = (path: string) =>
      confluenceApiRequest({ endpoint: cloud.origin + path, settings: cloud.settings }, signal);
    await expect(request('/wiki/api/v2/spaces?limit=999')).rejects.toThrow(
      'Confluence API Error: The limit is too high. (HTTP 400)',
    );
    await expect(request('/wiki/rest/api/space')).rejects.toThrow('GoneException');
  });
});

describe('which kind of Confluence a site is', () => {
  // Picks the lookups out of all requests that the Google server has recorded, so the test below
  // can count them.
  const tenantRequests = () => google.requests.filter((line) => line.includes('tenant_info'));

  test.each([
    ['a Cloud site with an address of its own', cloud.settings.url, true],
    ['a Server that redirects to its login page', confluence.settings.url, false],
    ['Cloud by its address, without a request', 'https://firm.atlassian.net', true],
  ])('%s', async (_case, url, isCloud) => {
    const { cloudApiBase } = await findConfluenceSite(url, signal);
    expect(cloudApiBase !== undefined).toBe(isCloud);
  });

  test('a network failure decides nothing, and an answer holds for as long as the program runs', async () => {
    // The failed lookup must not be remembered: the next call has to ask again, which is the one
    // request added to `asked`.
    google.fail(/tenant_info/, 'disconnect');
    await expect(findConfluenceSite(google.origin, signal)).rejects.toThrow('net::ERR');
    const asked = tenantRequests().length;
    google.fail(/tenant_info/, { status: 200, body: '<title>Welcome</title>' });
    // Two addresses with the same origin but different paths share one lookup, while each keeps
    // its own path in `apiBase`.
    for (const path of ['', '/wiki'])
      expect(await findConfluenceSite(google.origin + path, signal)).toEqual({
        apiBase: `${google.origin}${path}/rest/api`,
      });
    expect(tenantRequests()).toHaveLength(asked + 1);
  });
});

describe('YouTube', () => {
  // With chunks of 1,048,576 bytes, this takes three reads: two full ones and a last one of
  // 902,848 bytes. Random bytes reveal any chunk that is lost, swapped or converted to text.
  const content = randomBytes(3_000_000);
  // The blanks around the title are deliberate: the relay must pass the metadata on without
  // trimming it.
  const metadata = {
    snippet: { title: ' Счёт ', description: '', tags: ['a'] },
    status: { privacyStatus: 'unlisted' },
  } as const;

  // Gives each caller a folder and a video of its own, and an `upload` that recognizes only this
  // video as exported. The final removal uses `force` because the upload may already have deleted
  // the folder.
  function exportedVideo() {
    const folder = mkdtempSync(join(tmpdir(), 'upload-'));
    onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
    const filePath = join(folder, 'video.mp4');
    writeFileSync(filePath, content);
    const accessToken = google.accounts.issueToken('youtube.upload');
    const upload = (change: Partial<YoutubeUploadRequest> = {}) =>
      uploadVideo(
        { accessToken, filePath, metadata, tempDir: '', ...change },
        (path) => path === filePath,
        signal,
      );
    return { folder, filePath, upload };
  }

  test('the file and its metadata arrive unchanged', async () => {
    const { filePath, upload } = exportedVideo();
    const { id } = await upload();
    expect(google.videos.at(-1)).toMatchObject({ id, metadata });
    // Comparing to a boolean keeps a failure from printing megabytes of bytes.
    expect(google.videos.at(-1)?.content.equals(content)).toBe(true);
    expect(existsSync(filePath)).toBe(true);
  });

  test('only an exported video is sent, and only its own folder is deleted', async () => {
    const [own, other] = [exportedVideo(), exportedVideo()];
    // The folder matches the file here, but the file is not a recognized one, so neither is it
    // sent nor its folder deleted.
    await expect(own.upload({ filePath: other.filePath, tempDir: other.folder })).rejects.toThrow(
      'not an exported video',
    );
    // This upload succeeds, yet the folder stays because it is not the one that holds the uploaded
    // file.
    await own.upload({ tempDir: other.folder });
    expect(existsSync(other.folder)).toBe(true);
    await own.upload({ tempDir: own.folder });
    // The missing file proves that the previous call deleted the folder.
    await expect(own.upload()).rejects.toThrow(`Video file not found at path: ${own.filePath}`);
  });

  // The cases take different branches: a message from the API, JSON without a message, a body that
  // is not JSON, and no answer at all.
  test.each([
    [503, 'Backend Error'],
    [{ status: 403, body: '{}' }, 'YouTube API Error (403)'],
    [{ status: 502, body: '<html>' }, 'Invalid response from YouTube API: <html>'],
    ['disconnect', 'net::ERR'],
  ] as const)('the answer %j fails the upload', async (failure, message) => {
    google.fail(/youtube/, failure);
    await expect(exportedVideo().upload()).rejects.toThrow(message);
  });
});
