/*
 * Runs the whole sign-in against a test cloud and two test identity providers over real HTTP. The
 * helpers build on each other: newTenant registers an administrator with a provider, askProvider
 * obtains the provider's form, post delivers it to the cloud, tokenFor takes the token from the
 * page title, and exchange and signIn turn that into a session. The servers are shared, so the
 * tests keep apart by making tenants of their own, each with its own domain.
 */
import { afterAll, beforeAll, describe, expect, onTestFinished, test, vi } from 'vitest';
import { CALLBACK_PATH, FUNCTIONS_REGION, START_PATH } from '#model/account/single-sign-on';
import { type IdentityProvider, startIdentityProvider } from '#standin/saml/provider';
import { auth, type Client, firestore, functions, outcome } from '../testing/client';
import { register, startTestCloud, type TestCloud } from '../testing/cloud';

let cloud: TestCloud;
let provider: IdentityProvider;
let otherProvider: IdentityProvider;

beforeAll(async () => {
  [cloud, provider, otherProvider] = await Promise.all([
    startTestCloud(),
    startIdentityProvider(),
    startIdentityProvider(),
  ]);
});
afterAll(async () => {
  provider.close();
  otherProvider.close();
  await cloud.close();
});

/**
 * These are functions because cloud is assigned only in beforeAll, after the top level of the
 * module has run.
 */
const port = () => cloud.configuration.embedded.functions ?? 0;
const origin = () => `http://127.0.0.1:${port()}`;
const at = (client: Client, path: string) => firestore.doc(client.database, path);
/**
 * Asking the server skips the client's cache, so changes made by the cloud itself show.
 */
const read = async (client: Client, path: string) =>
  (await firestore.getDocFromServer(at(client, path))).data();

async function call<Result>(client: Client, name: string, data: object) {
  const service = functions.getFunctions(client.accounts.app, FUNCTIONS_REGION);
  functions.connectFunctionsEmulator(service, '127.0.0.1', port());
  return (await functions.httpsCallable<object, Result>(service, name)(data)).data;
}

type Tenant = Awaited<ReturnType<typeof newTenant>>;

async function newTenant() {
  const client = cloud.open();
  const { uid } = await register(client);
  // The domain contains the administrator's uid, so tenants do not collide on the shared cloud.
  const domain = `${uid}.example`;
  const settings = { ...provider.settings, emailDomain: domain, enabled: true };
  // Changes are laid over the valid settings, so a test names just the value it is about.
  const configure = (change: object = {}, caller = client) =>
    call(caller, 'configureSamlProvider', { ...settings, ...change });
  await configure();
  return { client, uid, domain, configure, email: `cora@${domain}` };
}

/** Does what a browser does, up to the form that the provider sends back. */
async function askProvider({ uid, email }: Pick<Tenant, 'uid' | 'email'>, options: object = {}) {
  // Following redirects, fetch ends at the provider's own address, which url then holds.
  const { url } = await fetch(`${origin()}${START_PATH}?providerId=saml.${uid}`);
  const body = new URLSearchParams({ email, options: JSON.stringify(options) });
  const page = await (await fetch(url, { method: 'POST', body })).text();
  const field = (name: string) => new RegExp(`"${name}" value="(.*?)"`).exec(page)?.[1] ?? '';
  return { SAMLResponse: field('SAMLResponse'), RelayState: field('RelayState') };
}

/** Posts the form to the cloud, and returns the title of the resulting page. */
async function post(form: Record<string, string>): Promise<string> {
  // A browser sends the origin of the page holding the form, which is the provider's and not the
  // cloud's.
  const headers = { Origin: 'https://provider.example' };
  const request = { method: 'POST', headers, body: new URLSearchParams(form) };
  const page = await (await fetch(origin() + CALLBACK_PATH, request)).text();
  return /<title>(.*)<\/title>/s.exec(page)?.[1] ?? page;
}

async function tokenFor(person: Pick<Tenant, 'uid' | 'email'>) {
  const title = await post(await askProvider(person));
  expect(title).toMatch(/^SSO_SUCCESS:/);
  return title.slice('SSO_SUCCESS:'.length);
}

function exchange(idToken: string, adminId: string) {
  type Answer = { customToken: string; provisioned: boolean; provisionedSettings?: object };
  return call<Answer>(cloud.open(), 'exchangeSSOToken', { idToken, adminId });
}

async function signIn(person: Pick<Tenant, 'uid' | 'email'>) {
  const answer = await exchange(await tokenFor(person), person.uid);
  const client = cloud.open();
  const { user } = await auth.signInWithCustomToken(client.accounts, answer.customToken);
  return { ...answer, client, user };
}

describe('configuring a provider', () => {
  test('a domain has one holder, and is released when it changes', async () => {
    const [first, second] = await Promise.all([newTenant(), newTenant()]);
    const taken = { emailDomain: first.domain.toUpperCase() };
    expect(await outcome(second.configure(taken))).toBe('functions/already-exists');
    await first.configure({ emailDomain: `new.${first.domain}` });
    expect(await read(first.client, `ssoConfig/${first.domain}`)).toBeUndefined();
    await second.configure({ ...taken, enabled: false });
    expect(await read(first.client, `ssoConfig/${first.domain}`)).toEqual({
      enabled: false,
      providerId: `saml.${second.uid}`,
      adminId: second.uid,
    });
  });

  test('only an administrator may, and only with usable values', async () => {
    const tenant = await newTenant();
    // Users created by a sign-in get the role 'user', so this one is signed in but no
    // administrator.
    const member = await signIn(tenant);
    expect(await outcome(tenant.configure({}, member.client))).toBe('functions/permission-denied');
    expect(await outcome(tenant.configure({}, cloud.open()))).toBe('functions/unauthenticated');
    // In order: slashes that would lengthen the document path, an entity ID that is blank once
    // trimmed, a scheme other than HTTPS, plain HTTP to another machine, and a certificate not in
    // PEM format.
    for (const change of [
      { emailDomain: 'a.example/b/c' },
      { entityId: ' ' },
      { ssoUrl: 'file:///etc/passwd' },
      { ssoUrl: 'http://provider.example/' },
      { certificate: 'MIIC' },
    ])
      expect(await outcome(tenant.configure(change))).toBe('functions/invalid-argument');
  });
});

describe("a provider's response", () => {
  // Each row bends one aspect of the response. The last is accepted, because a signature over the
  // whole response covers the assertion within.
  test.each([
    ['for another audience', { audience: 'other.example' }, /^SSO_ERROR:.*audience/],
    ['that has expired', { lifetimeInSeconds: -120 }, /^SSO_ERROR:.*(expired|confirmation)/],
    ['to an unknown request', { inResponseTo: '_other' }, /^SSO_ERROR:.*InResponseTo/],
    ['to no request', { inResponseTo: null }, /^SSO_ERROR:.*InResponseTo/],
    ['of another issuer', { issuer: 'urn:other' }, /^SSO_ERROR:.*issuer/i],
    ['without a signature', { signAssertion: false }, /^SSO_ERROR:.*signature/],
    ['signed only as a whole', { signAssertion: false, signResponse: true }, /^SSO_SUCCESS:/],
  ])('%s', async (_name, options, title) => {
    expect(await post(await askProvider(await newTenant(), options))).toMatch(title);
  });

  test('is refused with one byte changed, or signed with another key', async () => {
    const tenant = await newTenant();
    const form = await askProvider(tenant);
    // Decoding first changes a byte of the XML itself and keeps the Base64 valid.
    const SAMLResponse = btoa(atob(form.SAMLResponse).replace('cora@', 'dora@'));
    expect(await post({ ...form, SAMLResponse })).toMatch(/^SSO_ERROR:.*signature/);
    // Only the login address moves to the other provider; the certificate stays, so the signatures
    // no longer match it.
    await tenant.configure({ ssoUrl: otherProvider.settings.ssoUrl });
    expect(await post(await askProvider(tenant))).toMatch(/^SSO_ERROR:.*signature/);
  });

  test('counts once, even if sent twice at once or with a new relay state', async () => {
    const tenant = await newTenant();
    const form = await askProvider(tenant);
    // Neither request waits for the other, so a check that let both through before marking the
    // response as used would fail here.
    const titles = await Promise.all([post(form), post(form)]);
    expect(titles.filter((title) => title.startsWith('SSO_SUCCESS:'))).toHaveLength(1);
    const { RelayState } = await askProvider(tenant);
    expect(await post({ ...form, RelayState })).toMatch(/^SSO_ERROR:/);
  });
});

describe('the exchange', () => {
  test('creates a user of the tenant once', async () => {
    const tenant = await newTenant();
    const admin = `users/${tenant.uid}`;
    // The new user should take over the administrator's language and the flagged template; both
    // are checked below.
    await firestore.updateDoc(at(tenant.client, admin), { lang: 'eu' });
    await firestore.setDoc(at(tenant.client, `${admin}/templates/t`), { isGlobalDefault: true });
    // The first sign-in spells the address in capitals and the second does not, yet both must
    // reach one account.
    const first = await signIn({ ...tenant, email: tenant.email.toUpperCase() });
    expect(first.provisionedSettings).toEqual(await read(first.client, `users/${first.user.uid}`));
    expect(first.provisionedSettings).toMatchObject({
      email: tenant.email,
      name: 'Cora Colleague',
      role: 'user',
      createdBy: tenant.uid,
      lang: 'eu',
      activeTemplateId: 't',
    });
    const second = await signIn(tenant);
    expect([first.provisioned, second.provisioned]).toEqual([true, false]);
    expect(second.user.uid).toBe(first.user.uid);
  });

  test('takes a token once, soon, and the token is good for nothing else', async () => {
    const tenant = await newTenant();
    const token = await tokenFor(tenant);
    // The sign-in token is no custom token, and this failed attempt does not spend it: the
    // exchange below still succeeds.
    const direct = auth.signInWithCustomToken(cloud.open().accounts, token);
    expect(await outcome(direct)).toBe('auth/invalid-custom-token');
    await exchange(token, tenant.uid);
    expect(await outcome(exchange(token, tenant.uid))).toBe('functions/unauthenticated');
    const late = await tokenFor(tenant);
    // Without fake timers this moves only the date, three minutes ahead, so network calls still
    // finish.
    vi.setSystemTime(Date.now() + 180_000);
    onTestFinished(() => void vi.useRealTimers());
    expect(await outcome(exchange(late, tenant.uid))).toBe('functions/unauthenticated');
  });

  test("refuses another domain, another tenant's provider and a disabled provider", async () => {
    const [tenant, rival] = await Promise.all([newTenant(), newTenant()]);
    // The rival's provider vouches for an address in the tenant's domain.
    const forged = { ...rival, email: tenant.email };
    await expect(signIn(forged)).rejects.toThrow('domain');
    // For the tenant the domain would fit, but the token stems from the rival's provider.
    await expect(exchange(await tokenFor(forged), tenant.uid)).rejects.toThrow('enabled provider');
    // The token is issued while the provider is still enabled, which shows that the exchange
    // checks again.
    const token = await tokenFor(tenant);
    await tenant.configure({ enabled: false });
    await expect(exchange(token, tenant.uid)).rejects.toThrow('enabled provider');
  });

  test("refuses another tenant's user", async () => {
    const [tenant, rival] = await Promise.all([newTenant(), newTenant()]);
    await signIn(tenant);
    // Handing the domain over lets the rival pass the domain check, so only the account's
    // membership can stop the sign-in.
    await tenant.configure({ emailDomain: `new.${tenant.domain}` });
    await rival.configure({ emailDomain: tenant.domain });
    await expect(signIn({ ...rival, email: tenant.email })).rejects.toThrow('another organization');
  });

  test('brings no deleted user back, even after they delete their sign-in account', async () => {
    const tenant = await newTenant();
    const { user } = await signIn(tenant);
    // The sign-in account remains, so its missing document causes the refusal.
    await firestore.deleteDoc(at(tenant.client, `users/${user.uid}`));
    await expect(signIn(tenant)).rejects.toThrow('removed');
    // Now no account has the address, and only the remembered holder causes the refusal.
    await auth.deleteUser(user);
    await expect(signIn(tenant)).rejects.toThrow('removed');
  });

  test.each(['deleted', 'disabled'])(
    'a %s user who only ever had a password gets no new account by giving up the address',
    async (state) => {
      const tenant = await newTenant();
      const { accounts } = cloud.open();
      // This account never passes through the exchange, so its address can be remembered only
      // through the document change below.
      const { user } = await auth.createUserWithEmailAndPassword(
        accounts,
        tenant.email,
        'secret-1',
      );
      const document = at(tenant.client, `users/${user.uid}`);
      await firestore.setDoc(document, { id: user.uid, role: 'user', createdBy: tenant.uid });
      if (state === 'deleted') await firestore.deleteDoc(document);
      else await firestore.updateDoc(document, { isDisabled: true });
      await auth.deleteUser(user);
      await expect(signIn(tenant)).rejects.toThrow('removed');
    },
  );
});
