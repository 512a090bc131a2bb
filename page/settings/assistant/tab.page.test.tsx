/*
 * Renders the assistant settings tab in a real browser page and works through its sub tabs as a
 * user would. Each test gets a new tenant in the test cloud, while the queries come from a mock:
 * one hostile entry and ten invoices. The expected percentages, page counts and row counts all
 * follow from these eleven entries.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { KbQuery } from '#model/knowledge/records';
import { getKBBranding, saveKBConfiguration } from '#page/outside/cloud/knowledge/branding';
import { getKBQueries } from '#page/outside/cloud/knowledge/queries';
import { newTenant } from '#page/outside/cloud/knowledge/testing/tenant';
import { downloadBlob } from '#page/outside/download';
import { useTestCloud } from '#page/outside/testing/cloud';
import { updateSession } from '#page/session/session';
import { pretendSignIn, testAccount } from '#page/session/testing/sign-in';
import { ModalHost } from '#page/ui/overlays/ModalHost';
import { AIAssistantSettingsTab } from './AIAssistantSettingsTab';
import '#page/ui/theme.css';

vi.mock('#page/outside/cloud/knowledge/queries', { spy: true });
// The report is caught here, so that a test can read the blob instead of starting a download.
vi.mock('#page/outside/download', { spy: true });

const timestamp = new Date().toISOString();
/**
 * The query and the feedback begin with characters that a spreadsheet can take for a formula, and
 * the query also holds markup and quotes. There is no response, so that cell must come out empty.
 */
const hostile: KbQuery = {
  id: 'x',
  query: '=<b>"1"</b>',
  feedback: '@run',
  resolved: false,
  timestamp,
};
/**
 * Invoices 0 to 5 are resolved and 6 to 9 are not. That makes 6 of 11 entries, or 55%, with the
 * hostile one, and 6 of 10, or 60%, without it.
 */
const invoices = Array.from({ length: 10 }, (_, index) => ({
  id: `q${index}`,
  query: `Invoice ${index}`,
  resolved: index < 6,
  timestamp,
}));
let tenant = '';

beforeEach(async () => {
  useTestCloud();
  vi.mocked(getKBQueries).mockResolvedValue([hostile, ...invoices]);
  // Forgets the calls of the test before, then puts an empty function in place of the real
  // download.
  vi.mocked(downloadBlob).mockReset().mockImplementation(vi.fn());
  await page.viewport(1200, 900);
  tenant = await newTenant();
  pretendSignIn(tenant);
  await render(
    <div className="h-screen">
      <AIAssistantSettingsTab />
      <ModalHost />
    </div>,
  );
});

const showSubTab = (name: string) => page.getByRole('tab', { name }).click();
const button = (name: string) => page.getByRole('button', { name, exact: true });
const textbox = (name: string) => page.getByRole('textbox', { name });
const expectText = (text: string) => expect.element(page.getByText(text)).toBeVisible();

// 120% shows that the text goes past the limit. The last step turns the account into a plain user
// created by the tenant, for whom the gauge must vanish.
test('the gauge is for administrators, and warns from the limit on', async () => {
  await expectText('No portal is set up');
  updateSession({ userDocument: testAccount(tenant, { aiAssistantQueriesUsed: 1200 }) });
  await expectText('120%');
  await expectText('You have reached the limit');
  updateSession({ userDocument: testAccount(tenant, { role: 'user', createdBy: tenant }) });
  await expect.element(page.getByText('Queries Used')).not.toBeInTheDocument();
});

test('a refresh keeps what is typed; saving merges it, without a theme that was never chosen', async () => {
  await showSubTab('Customization');
  await textbox('Welcome Message').fill('Typed');
  // A change from outside the form, made once before the refresh and once more after it. Both must
  // survive the save, which therefore may send only the edited fields.
  await saveKBConfiguration(tenant, { kbTitle: 'Portal', chatWindowTitle: 'From elsewhere' });
  await showSubTab('Queries');
  await button('Actualizar').click();
  await showSubTab('Customization');
  await saveKBConfiguration(tenant, { noAnswerText: 'Since then' });
  await button('Save').click();
  await button('OK').click();
  const branding = await getKBBranding(tenant);
  expect(branding).toMatchObject({
    kbTitle: 'Portal',
    chatWindowTitle: 'From elsewhere',
    noAnswerText: 'Since then',
    welcomeMessage: 'Typed',
  });
  // Nobody touched the theme, so saving must not store the value that the form shows by default.
  expect(branding).not.toHaveProperty('assistantTheme');
});

test('a pressed word narrows the list and the rate; the resolved filter only the list', async () => {
  await showSubTab('Queries');
  await expectText('55%');
  // Leaves page 1 first, so that the pressed word can be seen to return to it.
  await button('Next').click();
  await expectText('Page 2 of 3');
  await showSubTab('Analysis');
  await page.getByTitle('invoice (10)').click();
  await expectText('Page 1 of 2');
  // The button is labelled with the present choice and each press moves it on: from All to Yes,
  // then to No.
  await button('Resolved (All)').click();
  await button('Resolved (Yes)').click();
  // The header row and the four unresolved invoices. The rate stays at 60% because it ignores this
  // filter.
  expect(page.getByRole('row').elements()).toHaveLength(5);
  await expectText('60%');

  await page.getByRole('searchbox').fill('invoice 0');
  await button('Resolved (No)').click();
  // Invoice 0 is resolved, so it can only appear once the filter has moved on from No.
  await expect.element(page.getByRole('cell', { name: 'Invoice 0' })).toBeVisible();
});

test("a visitor's texts stay text in the table and in the report", async () => {
  await showSubTab('Queries');
  await expectText(hostile.query);
  await button('Export to CSV').click();
  const lines = (await vi.mocked(downloadBlob).mock.lastCall?.[0].text())?.split('\n');
  // The header and one line for each of the eleven queries.
  expect(lines).toHaveLength(12);
  const time = new Date(timestamp).toLocaleString();
  // Inner quotes are doubled, and an apostrophe goes before the leading = and @ so that they are
  // read as text.
  expect(lines?.slice(1, 3)).toEqual([
    `"'=<b>""1""</b>","","'@run",No,"${time}"`,
    `"Invoice 0","",N/A,Yes,"${time}"`,
  ]);
});
