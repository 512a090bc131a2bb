/*
 * Renders the single sign-on panel in a browser and follows what typing, the switch and the save
 * button do to the fields, the messages and the callback. The cloud call is replaced by chosen
 * answers, so the tests decide whether a save succeeds. The tests share one set of stored settings
 * and two mocks, whose recorded calls are cleared before each test so that the call counts start
 * at zero.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import type { SamlConfig } from '#model/account/user';
import { configureSamlProvider } from '#page/outside/cloud/accounts/single-sign-on';
import { useTestCloud } from '#page/outside/testing/cloud';
import '#page/ui/theme.css';
import { SSOConfigPanel } from './SSOConfigPanel';

// With `spy`, the module keeps its real functions and only records their calls, until a test sets
// an answer.
vi.mock('#page/outside/cloud/accounts/single-sign-on', { spy: true });

const configure = vi.mocked(configureSamlProvider);
const onSettingsUpdated = vi.fn<() => void>();
/**
 * The texts are already trimmed and the domain is in lower case, so the same object also serves as
 * the expected request.
 */
const settings = {
  enabled: true,
  entityId: 'urn:provider',
  ssoUrl: 'https://provider.example/saml2',
  certificate: 'MIIC',
  emailDomain: 'firm.example',
};

/**
 * Every call builds a new samlConfig object. Without a change its content is equal, which is what
 * the rerender test relies on.
 */
const panel = (change: Partial<SamlConfig> = {}) => (
  <SSOConfigPanel
    adminSettings={{ samlConfig: { ...settings, providerId: 'saml.a', ...change } }}
    onSettingsUpdated={onSettingsUpdated}
  />
);

beforeAll(() => useTestCloud());
beforeEach(() => void vi.clearAllMocks());

test('edits survive a new copy of the document, but not a changed configuration', async () => {
  const screen = await render(panel());
  const entityId = screen.getByLabelText('IdP Entity ID');
  await entityId.fill('typed');
  await screen.rerender(panel());
  await expect.element(entityId).toHaveValue('typed');
  await screen.rerender(panel({ entityId: 'urn:new' }));
  await expect.element(entityId).toHaveValue('urn:new');
});

test('the switch checks and trims the form, and falls back without a success', async () => {
  // An answer without `success` counts as a failure, even though the call itself did not reject.
  configure.mockResolvedValue({});
  const screen = await render(panel());
  const toggle = screen.getByRole('switch');
  await screen.getByLabelText('Email Domain').fill('  ');
  await toggle.click();
  await expect.element(screen.getByText('Please fill in all required fields.')).toBeVisible();
  expect(configure).not.toHaveBeenCalled();

  await screen.getByLabelText('Email Domain').fill(' Firm.Example ');
  await toggle.click();
  await expect.element(screen.getByText('Failed to save SSO configuration.')).toBeVisible();
  // The typed ' Firm.Example ' must go out as 'firm.example', and `enabled` as false because the
  // switch started on.
  expect(configure).toHaveBeenCalledExactlyOnceWith({ ...settings, enabled: false });
  await expect.element(toggle).toBeChecked();
  expect(onSettingsUpdated).not.toHaveBeenCalled();
});

test('a save reports success only if the cloud does', async () => {
  configure.mockResolvedValueOnce(null).mockResolvedValueOnce({ success: true });
  const screen = await render(panel());
  const save = screen.getByRole('button', { name: 'Update SSO Configuration' });
  await save.click();
  await expect.element(screen.getByText('Failed to save SSO configuration.')).toBeVisible();
  await save.click();
  await expect.element(screen.getByText('SSO configuration saved successfully.')).toBeVisible();
  await expect.element(screen.getByRole('alert')).not.toBeInTheDocument();
  expect(onSettingsUpdated).toHaveBeenCalledOnce();
});
