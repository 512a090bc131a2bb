/*
 * Fills a test cloud with records whose fields hold values of the wrong type, then opens the
 * administration, settings and publishing dialogs on them. Before each test a new tenant is
 * created and one batch stores the odd records under ids that end with it. The test then signs in
 * with a role, which must happen before rendering because it fills the session. A shared check
 * waits until loading has ended and the dialog is still there.
 */
import { Bytes, doc, GeoPoint, setDoc, Timestamp, writeBatch } from 'firebase/firestore';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { Role } from '#model/account/user';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { UserManagementModal } from '#page/admin/UserManagementModal';
import { KnowledgeBasePublishModal } from '#page/knowledge/publish/KnowledgeBasePublishModal';
import { getSettings } from '#page/outside/cloud/accounts/user-documents';
import { newTenant } from '#page/outside/cloud/knowledge/testing/tenant';
import {
  subscribeToBranding,
  subscribeToSharedTemplates,
  subscribeToTemplates,
} from '#page/outside/cloud/live-documents';
import { uncheckedDatabase, useTestCloud } from '#page/outside/testing/cloud';
import { updateSession } from '#page/session/session';
import { pretendSignIn } from '#page/session/testing/sign-in';
import { Settings } from '#page/settings/Settings';
import type { SettingsTabKey } from '#page/settings/tabs';
import { closeAllModals } from '#page/ui/overlays/modals';
import { answerModal } from '#page/ui/testing/modals';
import '#page/ui/theme.css';

// Replaces the AI module, so that no test asks for a real embedding.
vi.mock('#page/outside/ai', () => ({ generateEmbedding: async () => [] }));

/**
 * The keys become the beginning of the record ids, and tests address records by them, such as
 * 'map' for a template. A new key raises the expected counts by itself, but may shift the rows
 * that are picked by index.
 */
const oddValues = {
  map: { x: 1 },
  list: [{ x: 1 }, 5, null],
  text: 'x',
  number: -0.5,
  bool: true,
  time: Timestamp.now(),
  bytes: Bytes.fromUint8Array(new Uint8Array([7])),
  place: new GeoPoint(1, 2),
  nothing: null,
};

/** The fields that the program reads of each record. */
const fields = {
  user:
    'name email phoneNumber company registeredAt lang theme primaryColor logo layoutSettings activeTemplateId ' +
    'isDisabled isApproved canManageKB canPublishToKB canCreateKBCategories allowedKBCategories ' +
    'kbStorageLimit kbStorageUsed aiAssistantQueryLimit aiAssistantQueriesUsed billingData samlConfig',
  template:
    'name logo primaryColor modifiedAt fontFamily contentImageAlignment header footer coverPage isGlobalDefault ' +
    'applyPrimaryColorToApp',
  entry:
    'title htmlContent categoryId subcategoryId createdAt modifiedAt language uploadedBy uploadedByName isUnlisted ' +
    'kbExcludeFromAI sizeInBytes views helpfulVotes totalVotes',
  category: 'name parentId',
  query: 'query response feedback resolved',
  usage: 'userId action guideId guideTitle timestamp',
  access: 'userId email role username version',
  branding:
    'logo primaryColor name kbTitle kbFavicon isPrivate hideAiAssistant layoutMode defaultTheme kbTemplateId ' +
    'noResultContactUrl noAnswerText noAnswerButtonText welcomeMessage chatWindowTitle assistantButtonConfig ' +
    'assistantTheme',
};

/**
 * Gives each named field the same value: 'name parentId' with 5 becomes { name: 5, parentId: 5 }.
 */
const filled = (names: string, value: unknown) =>
  Object.fromEntries(names.split(' ').map((name) => [name, value]));

let tenant = '';

/** Signs in an administrator whose store has, of each kind, a record for each odd value and an empty one. */
beforeEach(async () => {
  useTestCloud();
  closeAllModals();
  await page.viewport(1400, 900);
  vi.spyOn(console, 'error').mockImplementation(() => {});
  tenant = await newTenant();
  pretendSignIn(tenant);
  const database = uncheckedDatabase();
  const batch = writeBatch(database);
  const kb = `knowledgeBases/${tenant}`;
  // The added 'missing' entry yields a record without any of the listed fields. With the nine odd
  // values that makes ten records of each kind.
  for (const [name, value] of Object.entries({ ...oddValues, missing: undefined })) {
    const odd = (names: string) => (value === undefined ? {} : filled(names, value));
    // Users and both kinds of logs lie in collections that tenants share, so the tenant in the id
    // keeps records of different tests apart.
    const id = `${name}-${tenant}`;
    const put = (path: string, data: object) => batch.set(doc(database, path), data);
    // The fixed members come after the odd ones here and below, so that they win. createdBy ties
    // the account to this administrator, while the admin records in the next line lack it.
    put(`users/user-${id}`, { ...odd(fields.user), createdBy: tenant });
    put(`users/admin-${id}`, { ...odd(fields.user), role: 'admin' });
    // A null or undefined value is stored as an empty createdAt, so each template has the field.
    // Firestore leaves documents without a field out of a query that orders by it.
    put(`users/${tenant}/templates/${id}`, {
      ...odd(fields.template),
      isShared: true,
      createdAt: value ?? '',
    });
    put(`${kb}/guides/${id}`, odd(fields.entry));
    put(`${kb}/categories/${id}`, odd(fields.category));
    // The timestamp is valid in each of these records, as it is in the access logs below. Only the
    // other fields are odd.
    put(`${kb}/queries/${id}`, { ...odd(fields.query), timestamp: Timestamp.now() });
    put(`usageLogs/${id}`, { ...odd(fields.usage), adminId: tenant });
    put(`access_logs/${id}`, { ...odd(fields.access), timestamp: new Date().toISOString() });
  }
  // Branding and the knowledge base itself are single documents, so they cannot hold one record
  // per odd value and get the map alone.
  batch.set(doc(database, kb, 'branding', 'config'), filled(fields.branding, { x: 1 }));
  batch.set(doc(database, kb), filled('storageUsed storageLimit updatedAt', { x: 1 }));
  await batch.commit();
});

/** Signs in with what the session would hold. */
async function signIn(role: Role) {
  // Merges, so the other fields of the account stay. The role must be stored before getSettings
  // reads the document in the next line.
  await setDoc(doc(uncheckedDatabase(), 'users', tenant), { role }, { merge: true });
  updateSession({ userDocument: await getSettings(tenant) });
  // Each subscription returns the function that ends it, which runs when the test is over.
  // Otherwise it would go on updating the session during later tests.
  onTestFinished(subscribeToTemplates(tenant, (templates) => updateSession({ templates })));
  onTestFinished(
    subscribeToSharedTemplates(tenant, (sharedTemplates) => updateSession({ sharedTemplates })),
  );
  onTestFinished(subscribeToBranding(tenant, (kbBranding) => updateSession({ kbBranding })));
}

/**
 * An exact name, so that 'Edit' does not match a longer label. The tabs below match by part of the
 * name, which lets '(10)' find a tab by its count.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const tab = (name: string) => page.getByRole('tab', { name });
/**
 * Nine odd values and the empty record make 10.
 */
const recordCount = Object.keys(oddValues).length + 1;
const rowCount = () => document.querySelectorAll('tbody tr').length;

/** A component that throws would take the dialog with it. */
async function expectLoaded() {
  await expect.element(page.getByRole('dialog')).toBeVisible();
  // A dialog that has crashed shows no loading sign either, so these two waits prove nothing
  // without the last check below.
  await expect.poll(() => page.getByLabelText('Loading...').all().length).toBe(0);
  await expect.poll(() => document.querySelector('[aria-busy="true"]')).toBeNull();
  await expect.element(page.getByRole('dialog')).toBeVisible();
}

test('every tab of the super administrator opens', async () => {
  await signIn('superadmin');
  await render(<UserManagementModal onClose={() => {}} />);
  for (const name of ['General Stats', 'Accesos', 'Users', 'Registered Accounts']) {
    await tab(name).click();
    await expectLoaded();
    await expect.element(tab(name)).toHaveAttribute('aria-selected', 'true');
  }
});

test('a super administrator can edit an account with a bad record, and see its use and users', async () => {
  await signIn('superadmin');
  await render(<UserManagementModal onClose={() => {}} />);
  await expectLoaded();
  await page.getByRole('searchbox').fill('unknown');
  await page.getByRole('switch').click();
  // Polls, because the rows follow the switch with a delay.
  await expect.poll(rowCount).toBeGreaterThan(5);
  for (const view of ['Edit', 'Ver informe de uso', 'Ver usuarios']) {
    await button(view).first().click();
    await expectLoaded();
    await button('Back').click();
    await expectLoaded();
  }
});

test('an administrator sees every user, and can edit and disable them', async () => {
  await signIn('admin');
  await render(<UserManagementModal onClose={() => {}} />);
  await expectLoaded();
  // Eleven rows: the ten accounts created by this administrator and the own one. The ten admin
  // records must not appear.
  expect(rowCount()).toBe(recordCount + 1);
  // The first row is the own account, and the records are sorted by the name of their value.
  for (const index of [2, 3, 4]) {
    // With one such button in each row, the indexes 2, 3 and 4 are the records bytes, list and
    // map, since bool comes first after the own account.
    await button('Edit').nth(index).click();
    await expect.element(page.getByLabelText('Name')).toBeVisible();
    await button('Back').click();
    await expectLoaded();
  }
  const enabled = () => page.getByRole('switch', { checked: true, disabled: false }).all().length;
  // Has to be counted before the click. The locator is evaluated anew on each call, so the poll
  // sees the switch turn off.
  const before = enabled();
  await page.getByRole('switch', { checked: true, disabled: false }).first().click();
  await expect.poll(enabled).toBe(before - 1);
  for (const name of ['SSO / SAML', 'Billing']) {
    await tab(name).click();
    await expectLoaded();
  }
});

test('every tab of the settings opens, and a bad guide can be removed', async () => {
  await signIn('admin');
  // The tab is also the React key: another tab mounts the settings afresh, while another template
  // on the design tab reaches the mounted component as a changed prop.
  const settings = (key: SettingsTabKey, template?: string) => (
    <Settings
      key={key}
      tab={key}
      editTemplateId={template && `${template}-${tenant}`}
      onClose={() => {}}
    />
  );
  const { rerender } = await render(settings('design'));
  for (const name of ['map', 'list', 'text', 'nothing']) {
    await rerender(settings('design', name));
    await expectLoaded();
  }
  await rerender(settings('integrations'));
  await expectLoaded();
  await rerender(settings('aiAssistant'));
  for (const name of ['Customization', 'Queries', 'Analysis']) {
    await expectLoaded();
    await tab(name).click();
  }
  await rerender(settings('kb'));
  // The last name is '(10)', the tab that shows the number of guides.
  for (const name of ['KB Data', 'Customization', 'Categories', `(${recordCount})`]) {
    await expectLoaded();
    await tab(name).click();
  }
  await button('Delete guide from KB').first().click();
  // The deletion waits for this answer. Afterwards the count in the tab drops to '(9)'.
  await answerModal('confirm');
  await expect.element(tab(`(${recordCount - 1})`)).toBeVisible();
});

test('a guide can be published', async () => {
  await signIn('admin');
  await render(
    <KnowledgeBasePublishModal guide={sampleGuide({})} allGuides={[]} onClose={() => {}} />,
  );
  await expect.element(button('Publish')).toBeVisible();
  // Ten stored categories and one further option. A category with an unusable name or parent must
  // still be offered.
  await expect.poll(() => document.querySelectorAll('option').length).toBe(recordCount + 1);
});
