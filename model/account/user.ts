import { isLanguage, type Language } from '#locales/languages';
import { complete, type Change } from './fields';
import {
  defaultIntegrationSettings,
  type IntegrationSettings,
  type YouTubeSettings,
} from './integrations';
import { DEFAULT_LAYOUT_SETTINGS, mergeLayoutSettings, type LayoutSettings } from './layout';

export type Role = 'user' | 'admin' | 'superadmin';
export type Theme = 'system' | 'light' | 'dark';
export type LibraryViewMode = 'list' | 'card';
export type LibrarySortBy = 'dateModified' | 'date' | 'title' | 'steps';
export type SortDirection = 'asc' | 'desc';

export const DEFAULT_PRIMARY_COLOR = '#1a73e8';

/** The document `users/{uid}`: a person's profile, rights and settings. */
export interface UserDocument extends IntegrationSettings {
  /** The account's uid. */
  readonly id: string;
  /** As given at registration: a later change of the sign-in address does not reach it. */
  readonly email: string;
  readonly name: string;
  readonly phoneNumber?: string;
  readonly company?: string;
  readonly registeredAt?: string;

  readonly role: Role;
  /** The administrator that made this account, whose tenant the user belongs to. */
  readonly createdBy?: string;
  readonly isDisabled: boolean;
  readonly isApproved: boolean;

  readonly lang: Language;
  readonly theme: Theme;
  /** These three hold while no export template is active. */
  readonly primaryColor: string;
  readonly logo: string | null;
  readonly layoutSettings: LayoutSettings;
  readonly activeTemplateId: string | null;
  readonly libraryViewMode: LibraryViewMode;
  readonly librarySortBy: LibrarySortBy;
  readonly librarySortDirection: SortDirection;
  readonly isSidebarVisible: boolean;
  readonly hasSeenTutorial: boolean;
  readonly musicPreferences?: MusicPreferences;
  /** The Google Drive folder that receives copies of guides. */
  readonly googleDriveFolder?: { readonly id: string; readonly name: string };
  readonly youtubeSettings?: YouTubeSettings;

  /** For people who are no administrators. */
  readonly canManageKB?: boolean;
  /** Absent means yes. */
  readonly canPublishToKB?: boolean;
  readonly canCreateKBCategories: boolean;
  /** Where a person who may not create categories publishes; empty means anywhere. */
  readonly allowedKBCategories: readonly string[];
  /** Bytes. */
  readonly kbStorageLimit?: number;
  readonly kbStorageUsed?: number;
  readonly aiAssistantQueryLimit: number;
  readonly aiAssistantQueriesUsed: number;

  /** Both belong to administrators. */
  readonly samlConfig?: SamlConfig;
  readonly billingData?: BillingData;
}

export interface MusicPreferences {
  readonly enabled: boolean;
  /** 0 to 1. */
  readonly volume: number;
}

export const defaultMusicPreferences: MusicPreferences = { enabled: true, volume: 0.2 };

export interface SamlConfig {
  readonly enabled: boolean;
  readonly providerId: string;
  readonly entityId: string;
  readonly ssoUrl: string;
  readonly certificate: string;
  readonly emailDomain: string;
}

export interface BillingData {
  readonly companyName: string;
  readonly legalName: string;
  readonly vatId: string;
  readonly address: string;
  readonly postalCode: string;
  readonly phone: string;
  readonly billingEmail: string;
}

/** What a document holds, or what a change sets. */
export type UserChange = Change<UserDocument>;

/** When and where a document is made or read. */
export interface Moment {
  readonly now: Date;
  /** The system's language tag, such as "es-MX". */
  readonly locale: string | undefined;
}

export interface NewAccount {
  readonly id: string;
  readonly email: string;
  readonly name: string;
  readonly phoneNumber?: string;
  readonly company?: string;
}

/** The document of a person who registers: an administrator with a tenant of their own. */
export function createDefaultSettings(account: NewAccount, moment: Moment): UserDocument {
  return {
    ...account,
    registeredAt: moment.now.toISOString(),
    role: 'admin',
    isDisabled: false,
    isApproved: true,
    lang: firstLanguage(moment.locale),
    theme: 'system',
    primaryColor: DEFAULT_PRIMARY_COLOR,
    logo: null,
    layoutSettings: DEFAULT_LAYOUT_SETTINGS,
    activeTemplateId: null,
    libraryViewMode: 'list',
    librarySortBy: 'dateModified',
    librarySortDirection: 'desc',
    isSidebarVisible: true,
    hasSeenTutorial: false,
    canCreateKBCategories: true,
    allowedKBCategories: [],
    aiAssistantQueryLimit: 1000,
    aiAssistantQueriesUsed: 0,
    ...defaultIntegrationSettings,
  };
}

/** Unlike the language before anybody has signed in, this one falls back to Spanish. */
function firstLanguage(locale: string | undefined): Language {
  const code = locale?.toLowerCase().slice(0, 2) ?? '';
  return isLanguage(code) ? code : 'es';
}

/** Completes a stored document with the defaults, member by member. */
export function readUserDocument(id: string, stored: UserChange, moment: Moment): UserDocument {
  const email = stored.email ?? '';
  const name = stored.name || email;
  const defaults = createDefaultSettings({ id, email, name }, moment);
  const read = complete(defaults, stored);
  return {
    ...read,
    id,
    name,
    // The default is the time of a registration, not of a reading.
    registeredAt: stored.registeredAt ?? undefined,
    // No record and an empty one say the same, and saving may turn one into the other.
    youtubeSettings: read.youtubeSettings ?? {},
    lang: isLanguage(read.lang) ? read.lang : defaults.lang,
    layoutSettings: mergeLayoutSettings(stored.layoutSettings, defaults.layoutSettings),
  };
}

/** The uid of the administrator whose tenant a person belongs to: their own, unless one created them. */
export function tenantOf(user: Pick<UserDocument, 'id' | 'role' | 'createdBy'>): string {
  return (user.role === 'user' && user.createdBy) || user.id;
}
