/*
 * Runs the designer in a browser against a test cloud and checks what reaches the session. Each
 * test starts with a newly registered user and cleared call counts, creates templates, edits them
 * and often calls saveNow to skip the autosave delay. Stored results come back through the live
 * session, so they are polled for. The designer store, the drafts and the failure flag are module
 * state that outlives a test; signing out clears the drafts only.
 */
import { disableNetwork, enableNetwork } from 'firebase/firestore';
import { beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { brokenPicture, paint } from '#page/drawing/testing/pixels';
import { loginUser, logoutUser } from '#page/outside/cloud/accounts/accounts';
import { getFirestoreDb } from '#page/outside/cloud/client';
import { adminCreateUserAndAuth, registerUser } from '#page/outside/cloud/accounts/registration';
import * as store from '#page/outside/cloud/templates';
import * as userDocuments from '#page/outside/cloud/accounts/user-documents';
import { newAddress, useTestCloud } from '#page/outside/testing/cloud';
import { currentSession } from '#page/session/session';
import { startSession } from '#page/session/start';
import { closeAllModals, currentModal } from '#page/ui/overlays/modals';
import { answerModal } from '#page/ui/testing/modals';
import '#page/ui/theme.css';
import { Settings } from '../Settings';
import { forgetFailures, saveNow } from './autosave';
import { chooseTemplate, editCover, editTemplate, uploadLogo } from './designer';
import { useDesigner } from './state';
import { confirmAndDeleteTemplate, createTemplate, setGlobalDefault } from './template-actions';

// Spying keeps the real functions, so writes reach the test cloud except where a test replaces a
// single call.
vi.mock('#page/outside/cloud/templates', { spy: true });
vi.mock('#page/outside/cloud/accounts/user-documents', { spy: true });

const password = 'secret1';
const design = { templateId: 6, color: '#3B82F6', opacity: 40 };
/**
 * Reads the live list of the session, not the working copy or a waiting draft.
 */
const stored = (id: string) => currentSession().templates.find((template) => template.id === id);
const userLayout = () => currentSession().userDocument?.layoutSettings;
const button = (name: string) => page.getByRole('button', { name, exact: true });
const showSettings = () => render(<Settings onClose={() => undefined} />);

beforeAll(async () => {
  useTestCloud();
  startSession();
  await page.viewport(1111, 889);
});

// Waits for the new user's own document, so that no test starts on the session of the one before.
// The mocks are cleared last, so that calls made during registration do not count.
beforeEach(async () => {
  closeAllModals();
  await logoutUser();
  const { user } = await registerUser({ name: 'Ann', email: newAddress(), password });
  await vi.waitUntil(() => currentSession().userDocument?.id === user.uid, 30_000);
  vi.clearAllMocks();
});

/**
 * Relies on createTemplate opening the new template. Waiting until the session lists it matters
 * for later saves: recordOf writes a listed template by its changes, but an unlisted one whole.
 */
async function create() {
  await createTemplate();
  return vi.waitUntil(() => stored(useDesigner.getState().workingCopy?.id ?? ''), 30_000);
}

test('typing saves once; choosing saves nothing, but an edit that is waiting', async () => {
  const screen = await showSettings();
  // The awaits in the array run one after the other, so the second template is the newer one and
  // ends up active.
  const [first, second] = [await create(), await create()];
  expect(currentSession().userSettings.activeTemplateId).toBe(second.id);
  chooseTemplate(first.id);
  // Each keystroke restarts the same timer, so three of them end in one write.
  await userEvent.type(page.getByLabelText('Template name'), 'abc');
  await expect.element(page.getByTitle('Saved')).toBeVisible();
  expect(store.updateTemplate).toHaveBeenCalledOnce();

  // Choosing another template calls saveNow, and save calls updateTemplate before its first await.
  // The count can therefore be checked at once, without polling.
  editTemplate(first.id, { name: 'Before choosing' });
  chooseTemplate(second.id);
  expect(store.updateTemplate).toHaveBeenCalledTimes(2);
  editTemplate(second.id, { name: 'Before closing' });
  await screen.unmount();
  expect(store.updateTemplate).toHaveBeenCalledTimes(3);
  await expect
    .poll(() => currentSession().templates.map(({ name }) => name))
    .toEqual(['Before closing', 'Before choosing']);
});

test('a late file goes to the template that was open; oversized and broken logos are refused', async () => {
  const [first, second] = [await create(), await create()];
  const logo = await paint(40, 20, '#ff0000');
  // Zero bytes after the picture raise the size and leave it readable. At 800 * 1024 = 819200
  // bytes the file is still accepted, and one byte more is refused. The picture also serves as the
  // options, which gives the new blob its type.
  const padded = (size: number) => new Blob([logo, new Uint8Array(size - logo.size)], logo);
  // Not awaited, so that the other template is chosen while the picture is still loading. The edit
  // then has to find its template by id and leave the open one alone.
  const upload = uploadLogo(second.id, padded(800 * 1024));
  chooseTemplate(first.id);
  await upload;
  saveNow();
  await expect.poll(() => stored(second.id)?.logo).toMatch(/^data:image\/png/);
  expect(useDesigner.getState().workingCopy).toEqual(first);

  await uploadLogo(first.id, padded(800 * 1024 + 1));
  expect((await answerModal('dismiss')).message).toContain('too large');
  await uploadLogo(first.id, brokenPicture);
  expect((await answerModal('dismiss')).message).toContain('could not be read');
  expect(useDesigner.getState().workingCopy?.logo).toBeNull();
});

test('an edit leaves what another computer has changed in the same template', async () => {
  const { id, primaryColor, header } = await create();
  const elsewhere = { primaryColor: '#e91e63', header: { right: { value: 'Firm' } } };
  // Goes straight to the store, past the designer, as a write from another computer would. The
  // working copy keeps the old values.
  await store.updateTemplate(currentSession().user?.uid ?? '', { id, ...elsewhere });
  expect(useDesigner.getState().workingCopy?.primaryColor).toBe(primaryColor);
  editTemplate(id, { name: 'Invoices' });
  // Hands over a whole header with the old right slot. Only the left text differs from the state
  // before, so only that may be written, or 'Firm' would be lost.
  editTemplate(id, { header: { ...header, left: { ...header.left, value: 'Ann' } } });
  saveNow();
  await expect.poll(() => stored(id)?.name).toBe('Invoices');
  expect(stored(id)).toMatchObject({ ...elsewhere, header: { left: { value: 'Ann' } } });
  // Checked separately, since the header in the object above replaces the one spread from
  // elsewhere.
  expect(stored(id)?.header.right.value).toBe('Firm');
});

test('what could not be saved goes with the next save', async () => {
  const { id } = await create();
  vi.mocked(store.updateTemplate).mockRejectedValueOnce(new Error('refused'));
  editTemplate(id, { primaryColor: '#e91e63' });
  saveNow();
  await expect.poll(() => useDesigner.getState().saveState).not.toBe('saving');
  // The failed state was taken off the draft's stored list, which leaves the state before the
  // colour changed. Compared with that, the next save contains both the colour and the name.
  editTemplate(id, { name: 'Invoices' });
  saveNow();
  await expect.poll(() => useDesigner.getState().saveState).toBe('saved');
  expect(stored(id)).toMatchObject({ name: 'Invoices', primaryColor: '#e91e63' });
});

test.each(['accepted', 'refused'])(
  'a change that is taken back while it is being written is gone, the write being %s',
  async (outcome) => {
    const { id, name, primaryColor } = await create();
    const written = Promise.withResolvers<void>();
    const { updateTemplate } = await vi.importActual<typeof store>('#page/outside/cloud/templates');
    // When accepted, the real write is done and only its answer is held back, so the session shows
    // the mistake while the save is still running. When refused, nothing is written.
    vi.mocked(store.updateTemplate).mockImplementationOnce(async (...write) => {
      if (outcome === 'refused') return written.promise;
      await updateTemplate(...write);
      return written.promise;
    });
    editTemplate(id, { name: 'Mistake', primaryColor: '#e91e63' });
    saveNow();
    await expect.poll(() => stored(id)?.name).toBe(outcome === 'refused' ? name : 'Mistake');
    // The cloud may now hold the first state or 'Mistake'. The old name equals the first but
    // differs from the second, so it is written again; the colour differs from the first and goes
    // along.
    editTemplate(id, { name });
    saveNow();
    if (outcome === 'refused') written.reject(new Error('refused'));
    else written.resolve();
    await expect.poll(() => stored(id)).toMatchObject({ name, primaryColor: '#e91e63' });
    // Makes sure that the colour checked above is not simply the one the template began with.
    expect(primaryColor).not.toBe('#e91e63');
  },
);

test('neither a waiting save nor a late edit brings a deleted template back', async () => {
  const { id } = await create();
  editTemplate(id, { name: 'Doomed' });
  const deletion = confirmAndDeleteTemplate(id);
  await answerModal('confirm');
  // Arrives before the deletion has been awaited. If the edit were accepted, its save could write
  // the template whole once the list no longer has it, and so bring it back.
  editTemplate(id, { name: 'Late' });
  await deletion;
  saveNow();
  expect(store.updateTemplate).not.toHaveBeenCalled();
  await expect.poll(() => currentSession().templates).toEqual([]);
});

test('a run of failed saves is reported once; offline, a waiting write counts as saved', async () => {
  // A failure left over from an earlier test would otherwise keep the first one here from being
  // reported.
  forgetFailures();
  const { id } = await create();
  // Returns the message on show once the save has ended, and closes it so that the next call
  // cannot see it again.
  async function save(name: string, isRefused: boolean) {
    if (isRefused) vi.mocked(store.updateTemplate).mockRejectedValueOnce(new Error('refused'));
    editTemplate(id, { name });
    saveNow();
    await expect.poll(() => useDesigner.getState().saveState).not.toBe('saving');
    const shown = currentModal()?.message;
    closeAllModals();
    return shown;
  }
  expect(await save('a', true)).toBe('Error saving changes.');
  expect(await save('b', true)).toBeUndefined();
  await disableNetwork(getFirestoreDb());
  expect(await save('c', false)).toBeUndefined();
  expect(useDesigner.getState().saveState).toBe('saved');
  await enableNetwork(getFirestoreDb());
  // The queued write of 'c' counted as a success and ended the run of failures, so this one is
  // reported again.
  expect(await save('d', true)).toBe('Error saving changes.');
});

test('a save that fails after its user has signed out is not reported to the next one', async () => {
  forgetFailures();
  const { id } = await create();
  const { promise, reject } = Promise.withResolvers<void>();
  vi.mocked(store.updateTemplate).mockReturnValueOnce(promise);
  editTemplate(id, { name: 'Late' });
  saveNow();
  await logoutUser();
  // The save finds that its user is no longer signed in and returns before it reports anything.
  reject(new Error('refused'));
  // Nothing signals that an alert stays away, so the rejection gets 100 ms to take effect.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(currentModal()).toBeUndefined();
});

test('there is never a second default, after a failed switch or a later autosave', async () => {
  const [first, second] = [await create(), await create()];
  const defaults = () => currentSession().templates.filter((other) => other.isGlobalDefault);
  await setGlobalDefault(first, true);
  await expect.poll(defaults).toMatchObject([{ id: first.id }]);
  vi.mocked(store.setTemplateAsGlobalDefault).mockRejectedValueOnce(new Error('refused'));
  await setGlobalDefault(second, true);
  expect((await answerModal('dismiss')).message).toBe('Error saving changes.');
  expect(defaults()).toMatchObject([{ id: first.id, isShared: true }]);

  chooseTemplate(first.id);
  await setGlobalDefault(second, true);
  await expect.poll(defaults).toMatchObject([{ id: second.id }]);
  // The working copy was opened while this template was still the default. Saves leave out both
  // sharing flags, so the rename does not write the old default back.
  editTemplate(first.id, { name: 'Edited' });
  saveNow();
  await expect.poll(() => stored(first.id)?.name).toBe('Edited');
  expect(defaults()).toMatchObject([{ id: second.id, isShared: true }]);
});

test("the user's layout follows the active template, loses what that lacks, and is not written in vain", async () => {
  const screen = await showSettings();
  const { id, header } = await create();
  editCover(id, { backgroundTemplateConfig: design });
  editTemplate(id, { header: { ...header, left: { ...header.left, value: 'Firm' } } });
  saveNow();
  await expect.poll(() => userLayout()?.coverPage.backgroundTemplateConfig).toEqual(design);
  expect(userLayout()?.header.left.value).toBe('Firm');

  // The new template becomes active. What it lacks must vanish from the user's layout, not linger
  // from the template before.
  const plain = await create();
  await expect.poll(() => userLayout()?.coverPage.backgroundTemplateConfig).toBeUndefined();
  expect(userLayout()?.header.left.value).toBeUndefined();

  vi.mocked(userDocuments.saveSettings).mockClear();
  editTemplate(plain.id, { name: 'Only the name', contentImageAlignment: 'center' });
  await screen.unmount();
  await showSettings();
  await expect.poll(() => stored(plain.id)?.name).toBe('Only the name');
  expect(userDocuments.saveSettings).not.toHaveBeenCalled();
});

test('a click on the preview points at one section, and a slot reports its text when left', async () => {
  await showSettings();
  await create();
  const slot = () => useDesigner.getState().workingCopy?.footer.right;
  await button('Content').first().click();
  await page.getByText('Page 1 of 5').click();
  expect(useDesigner.getState().highlight).toEqual({ section: 'content-footer' });

  await page.getByRole('combobox').last().selectOptions('text');
  await page.getByPlaceholder('Enter your text...').fill('Internal');
  expect(slot()?.value).toBeUndefined();
  // Moving to this field takes the focus from the text, which is reported only then. The size 12.7
  // becomes 12, not 13.
  await page.getByTitle('Font Size').last().fill('12.7');
  expect(slot()).toMatchObject({ type: 'text', value: 'Internal', fontSize: 12 });
});

test('the switch of the preview stands clear of the page', async () => {
  await page.viewport(1700, 700);
  onTestFinished(() => page.viewport(1111, 889));
  await showSettings();
  await create();
  // A missing element gives an empty box at 0, which keeps the difference below from being
  // positive, so the poll goes on until the page is drawn.
  const boxOf = (element: Element | null) => element?.getBoundingClientRect() ?? new DOMRect();
  const bottomOfSwitch = () => boxOf(button('Cover').last().element()).bottom;
  const topOfPage = () => boxOf(document.querySelector('[data-region="cover-background"]')).top;
  await expect.poll(() => topOfPage() - bottomOfSwitch()).toBeGreaterThan(0);
});

test('a user of the tenant cannot change a shared template, but can clone it', async () => {
  const shared = await create();
  await setGlobalDefault(shared, true);
  const email = newAddress();
  // Creating Ben under the id of the signed-in user puts him in the same tenant, which is how he
  // gets to see the shared template.
  await adminCreateUserAndAuth(currentSession().user?.uid ?? '', { name: 'Ben', email, password });
  await logoutUser();
  await loginUser(email, password);
  await expect.poll(() => currentSession().userDocument?.email).toBe(email);
  await showSettings();

  await expect.element(page.getByText('Read Only Mode')).toBeVisible();
  for (const control of [
    page.getByLabelText('Template name'),
    button('Upload logo'),
    button('Reset'),
    button('Waves'),
  ])
    await expect.element(control).toBeDisabled();
  await expect.element(button('Delete')).not.toBeInTheDocument();
  // Disabled controls are not the only guard: editTemplate itself ignores an edit to a read-only
  // template.
  editTemplate(shared.id, { name: 'Mine' });
  expect(useDesigner.getState().workingCopy?.name).toBe(shared.name);

  await button('Clone to My Templates').click();
  await expect.element(page.getByLabelText('Template name')).toBeEnabled();
  await expect
    .poll(() => currentSession().userSettings.layoutSettings)
    .toMatchObject({ name: `Copy of ${shared.name}`, isShared: false, isGlobalDefault: false });
});
