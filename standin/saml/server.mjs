// A SAML identity provider in its own process: `node server.mjs KEY_FILE CERTIFICATE_FILE ENTITY_ID`. It prints
// its port, and vouches for any address that is typed into its form. The form's optional field `options` is JSON
// that overrides the options of samlp, to produce responses that must be refused.
import { readFileSync } from 'node:fs';
import { createServer } from 'node:http';
import { createRequire } from 'node:module';
import { text } from 'node:stream/consumers';
import { promisify } from 'node:util';

const samlp = createRequire(import.meta.url)('samlp');
const [keyFile = '', certificateFile = '', issuer] = process.argv.slice(2);
const keys = { key: readFileSync(keyFile), cert: readFileSync(certificateFile) };

// Its title imitates the cloud's success signal, which the app must ignore.
const loginPage = `<title>SSO_SUCCESS:forged</title>
  <form method="post"><label>Email <input name="email" autofocus></label><button>Sign in</button></form>`;

/** @type {(query: Record<string, string>, form: URLSearchParams) => Promise<string>} */
async function responsePage(query, form) {
  const request = await promisify(samlp.parseRequest)({ query }, {});
  const callback = request.assertionConsumerServiceURL;
  const email = form.get('email');
  const options = {
    ...keys,
    issuer,
    signatureAlgorithm: 'rsa-sha256',
    digestAlgorithm: 'sha256',
    audience: request.issuer,
    destination: callback,
    recipient: callback,
    inResponseTo: request.id,
    ...JSON.parse(form.get('options') ?? '{}'),
  };
  const name = { givenName: 'Cora', familyName: 'Colleague' };
  const user = { id: email, emails: [{ value: email }], displayName: 'Cora Colleague', name };
  const response = await promisify(samlp.getSamlResponse)(options, user);
  return `<form method="post" action="${callback}">
    <input type="hidden" name="SAMLResponse" value="${Buffer.from(response).toString('base64')}">
    <input type="hidden" name="RelayState" value="${encodeURIComponent(query.RelayState ?? '')}">
    </form><script>document.forms[0].submit()</script>`;
}

/** @type {(request: import('node:http').IncomingMessage) => Promise<string>} */
async function pageFor(request) {
  if (request.method !== 'POST') return loginPage;
  const { searchParams } = new URL(request.url ?? '/', 'http://localhost');
  return responsePage(Object.fromEntries(searchParams), new URLSearchParams(await text(request)));
}

// Without a referrer the form is posted from the origin "null", which is as foreign as a real provider's.
const headers = { 'Content-Type': 'text/html', 'Referrer-Policy': 'no-referrer' };

const server = createServer((request, response) => {
  pageFor(request).then(
    (page) => response.writeHead(200, headers).end(page),
    (error) => response.writeHead(400).end(String(error)),
  );
});
server.listen(0, '127.0.0.1', () => {
  const { port } = /** @type {import('node:net').AddressInfo} */ (server.address());
  process.stdout.write(`${port}\n`);
});
