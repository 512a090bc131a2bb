/** The console's tabs, in the order of the tab bar. A role's first tab is its default. */
import type { ComponentType } from 'react';
import type { Translate } from '#locales/translate';
import type { Role } from '#model/account/user';
import { AccessLogTab } from './access-log/AccessLogTab';
import { AdminsTab } from './accounts/AdminsTab';
import { BillingTab } from './billing/BillingTab';
import { GlobalUsageReport } from './reports/GlobalUsageReport';
import { SsoTab } from './sso/SsoTab';
import { UsersTab } from './users/UsersTab';

/**
 * `Key` is a parameter so that the list below can be checked against any string, while its readers
 * get the exact keys.
 */
interface ConsoleTab<Key extends string> {
  readonly key: Key;
  readonly roles: readonly Role[];
  /**
   * A function, because the list is built once when the module loads, whereas the translation is
   * only known when a tab is rendered.
   */
  label(t: Translate): string;
  /** Rendered in a scrolling flex column. It reads the console's state with `useConsole`. */
  readonly Component: ComponentType;
}

/**
 * `as const` keeps each key as a literal, from which the key type below is derived, and
 * `satisfies` checks the entries without widening them to string.
 */
const consoleTabs = [
  {
    key: 'admins',
    roles: ['superadmin'],
    label: (t) => t('userManagement.tabs.admins'),
    Component: AdminsTab,
  },
  {
    key: 'users',
    roles: ['superadmin', 'admin'],
    label: (t) => t('userManagement.tabs.users'),
    Component: UsersTab,
  },
  {
    key: 'globalStats',
    roles: ['superadmin'],
    label: (t) => t('userManagement.tabs.generalStats'),
    Component: GlobalUsageReport,
  },
  { key: 'access_logs', roles: ['superadmin'], label: () => 'Accesos', Component: AccessLogTab },
  { key: 'sso', roles: ['admin'], label: () => 'SSO / SAML', Component: SsoTab },
  {
    key: 'billing',
    roles: ['admin'],
    label: (t) => t('userManagement.tabs.billing'),
    Component: BillingTab,
  },
] as const satisfies readonly ConsoleTab<string>[];

export type ConsoleTabKey = (typeof consoleTabs)[number]['key'];

/**
 * Filtering keeps the order of the list: an admin gets users, sso and billing, so users is the
 * default. A role that no entry names gets an empty array.
 */
export function tabsOf(role: Role): ConsoleTab<ConsoleTabKey>[] {
  // The wider type is needed for `includes`, which on a literal tuple such as ['admin'] would not
  // accept every role.
  const tabs: readonly ConsoleTab<ConsoleTabKey>[] = consoleTabs;
  return tabs.filter(({ roles }) => roles.includes(role));
}
