/**
 * The state of one opening of the console. It outlives tabs and views, and is dropped with the console, so work
 * that is still running then shows nothing.
 */
import { createContext, use } from 'react';
import { createStore, type StoreApi, useStore } from 'zustand';
import type { TextKey } from '#locales/translate';
import type { AccessLogEntry } from '#model/account/logs';
import type { BillingData, UserDocument } from '#model/account/user';
import type { RoleFilter } from '#model/admin/access-log';
import { type Account, emptyNewUser, type NewUserForm } from '#model/admin/accounts';
import type { AdminSort, AdminStats } from '#model/admin/admin-table';
import type { KbCategory } from '#model/knowledge/records';
import { type DayRange, pastMonth } from '#model/local-days';

/** "list" shows the tabs; every other view takes their place. */
export type ConsoleView =
  | { readonly name: 'list' | 'create' }
  | {
      readonly name: 'editUser' | 'editAdmin' | 'usageReport' | 'viewAdminUsers';
      readonly account: Account;
    };

export type NewUserProblem = Readonly<Partial<Record<'email' | 'password', TextKey>>>;

export interface ConsoleState {
  readonly currentUser: Pick<UserDocument, 'id' | 'role'>;
  readonly view: ConsoleView;
  /** Counts the loads, so that one that was overtaken can tell. */
  readonly loadId: number;
  readonly isLoading: boolean;
  readonly isSubmitting: boolean;
  readonly error: string | undefined;
  /** An object, so that the same text can be shown anew. */
  readonly successMessage: { readonly text: string } | undefined;

  /** The own account first, then the users that it created. */
  readonly managedUsers: readonly Account[];
  readonly kbCategories: readonly KbCategory[];
  readonly newUser: NewUserForm;
  /** Why the new user was refused, where a field is the reason. */
  readonly newUserProblem: NewUserProblem;
  readonly billing: BillingData;

  readonly admins: readonly Account[];
  readonly adminStats: ReadonlyMap<string, AdminStats>;
  readonly adminSearchQuery: string;
  readonly adminSortConfig: AdminSort;
  readonly adminCurrentPage: number;
  readonly showCompanyInfo: boolean;

  readonly accessLogs: readonly AccessLogEntry[];
  readonly accessLogsRange: DayRange;
  readonly accessLogsSearchQuery: string;
  readonly accessLogsRoleFilter: RoleFilter;
}

export type ConsoleStore = StoreApi<ConsoleState>;

const emptyBilling: BillingData = {
  companyName: '',
  legalName: '',
  vatId: '',
  address: '',
  postalCode: '',
  phone: '',
  billingEmail: '',
};

export function createConsoleStore({ id, role, billingData }: UserDocument): ConsoleStore {
  return createStore<ConsoleState>(() => ({
    currentUser: { id, role },
    view: { name: 'list' },
    loadId: 0,
    isLoading: true,
    isSubmitting: false,
    error: undefined,
    successMessage: undefined,
    managedUsers: [],
    kbCategories: [],
    newUser: emptyNewUser,
    newUserProblem: {},
    billing: { ...emptyBilling, ...billingData },
    admins: [],
    adminStats: new Map(),
    adminSearchQuery: '',
    adminSortConfig: { key: 'registeredAt', direction: 'desc' },
    adminCurrentPage: 1,
    showCompanyInfo: false,
    accessLogs: [],
    accessLogsRange: pastMonth(new Date()),
    accessLogsSearchQuery: '',
    accessLogsRoleFilter: 'all',
  }));
}

export const ConsoleContext = createContext<ConsoleStore | undefined>(undefined);

/** The store of the surrounding console, to pass to an action. */
export function useConsoleStore(): ConsoleStore {
  const store = use(ConsoleContext);
  if (!store) throw new Error('This component belongs inside the administration console.');
  return store;
}

export function useConsole<Part>(part: (state: ConsoleState) => Part): Part {
  return useStore(useConsoleStore(), part);
}

export function showView(store: ConsoleStore, view: ConsoleView): void {
  store.setState({ view, error: undefined, newUserProblem: {} });
}

/** The frame reloads the lists whenever they come back. */
export function showList(store: ConsoleStore): void {
  showView(store, { name: 'list' });
}

export function showSuccess(store: ConsoleStore, text: string): void {
  store.setState({ successMessage: { text }, error: undefined });
}
