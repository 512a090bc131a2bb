/** Serves the page of the Drive folder picker: Google's picker only runs on a web origin. */
import { readFile } from 'node:fs/promises';
import { type IncomingMessage, type Server, type ServerResponse, createServer } from 'node:http';
import { join } from 'node:path';
import { app } from 'electron';
import { escapeMarkup } from '#model/markup';
import { log } from '../../shell/log';
import { buildSetting } from '../../shell/settings/build-settings';
import { googleHosts } from '../../shell/settings/google-settings';

const DEFAULT_PORT = 3001;
const PAGE_PATH = '/picker.html';
const SCRIPT_PATH = '/dist/picker.js';

/**
 * Set by `startLocalServer` and read by `pickerPageUrl` and `origin`. That it is set does not mean
 * that it listens.
 */
let server: Server | undefined;

/** Resolves when the server listens or has failed to. The program runs without it too. */
export function startLocalServer(): Promise<void> {
  const started = createServer((request, response) => void serve(request, response));
  server = started;
  app.once('will-quit', () => started.close());
  return new Promise((resolve) => {
    // Resolves rather than rejects, so a port in use costs the picker but not the start of the
    // program. The listener also keeps a later error from being thrown as an uncaught one.
    started.on('error', (error) => {
      log(`The folder picker is not available: ${error.message}`);
      resolve();
    });
    started.listen(buildSetting('PICKER_PORT') ?? DEFAULT_PORT, '127.0.0.1', () => {
      log(`Local server for picker running at ${origin()}`);
      resolve();
    });
  });
}

/** Undefined unless this server listens: whoever else holds the port must not get a token. */
export function pickerPageUrl(): string | undefined {
  return server?.listening ? `${origin()}${PAGE_PATH}` : undefined;
}

function origin(): string {
  // Asks the socket for the port rather than the setting, as the two differ for port 0. The result
  // is meaningful only while the server listens.
  const address = server?.address();
  return `http://127.0.0.1:${typeof address === 'object' ? address?.port : ''}`;
}

async function serve({ url = '' }: IncomingMessage, response: ServerResponse): Promise<void> {
  // "/picker.html?accessToken=a" is matched as "/picker.html". The query is left to the script in
  // the page.
  const [path] = url.split('?', 1);
  // Called only when the body is complete: a failed `readFile` throws before any header is
  // written, so the catch can still answer with 500.
  const send = (type: string, body: string | Buffer) =>
    response.writeHead(200, { 'Content-Type': type }).end(body);
  try {
    if (path === '/' || path === PAGE_PATH) send('text/html', pickerPage());
    else if (path === SCRIPT_PATH)
      send('text/javascript', await readFile(join(__dirname, 'picker.js')));
    else response.writeHead(404).end('Not Found');
  } catch {
    response.writeHead(500).end('Server Error');
  }
}

/**
 * The referrer policy reduces what other hosts see to the origin, since the page's own address
 * carries the token. The local script may run before the deferred loader, and therefore waits for
 * it.
 */
function pickerPage(): string {
  return `<!doctype html>
<html lang="es">
  <head>
    <meta charset="utf-8" />
    <meta name="referrer" content="origin" />
    <title>Seleccionar Carpeta de Google Drive</title>
    <script async defer src="${escapeMarkup(googleHosts().loader)}/js/api.js"></script>
  </head>
  <body style="display: grid; place-items: center; height: 100vh; margin: 0; font-family: sans-serif">
    <p id="status" role="status">Cargando selector de Google Drive...</p>
    <script src="${SCRIPT_PATH}"></script>
  </body>
</html>`;
}
