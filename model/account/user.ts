import { isLanguage, type Language } from '#locales/languages';
import { likeSample } from '../stored-record';
import { mergeWithDefaults, type Change } from './fields';
import {
  defaultIntegrationSettings,
  type IntegrationSettings,
  type YouTubeSettings,
} from './integrations';
import {
  DEFAULT_LAYOUT_SETTINGS,
  layoutSample,
  mergeLayoutSettings,
  type LayoutSettings,
} from './layout';

export type Role = 'user' | 'admin' | 'superadmin';
export type Theme = 'system' | 'light' | 'dark';
export type LibraryViewMode = 'list' | 'card';
export type LibrarySortBy = 'dateModified' | 'date' | 'title' | 'steps';
export type SortDirection = 'asc' | 'desc';

export const DEFAULT_PRIMARY_COLOR = '#1a73e8';

/** The document `users/{uid}`: a user's profile, permissions and settings. */
export interface UserDocument extends IntegrationSettings {
  /** The account's uid. */
  readonly id: string;
  /** The address at registration; not updated when the sign-in address changes. */
  readonly email: string;
  readonly name: string;
  readonly phoneNumber?: string;
  readonly company?: string;
  readonly registeredAt?: string;

  readonly role: Role;
  /** The administrator who created this account and owns its tenant. */
  readonly createdBy?: string;
  readonly isDisabled: boolean;
  readonly isApproved: boolean;

  readonly lang: Language;
  readonly theme: Theme;
  /** These three apply while no export template is active. */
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

  /** Only relevant for non-administrators. */
  readonly canManageKB?: boolean;
  /** Defaults to true. */
  readonly canPublishToKB?: boolean;
  readonly canCreateKBCategories: boolean;
  /** Where a user who cannot create categories may publish; empty means anywhere. */
  readonly allowedKBCategories: readonly string[];
  /** Bytes. */
  readonly kbStorageLimit?: number;
  readonly kbStorageUsed?: number;
  readonly aiAssistantQueryLimit: number;
  readonly aiAssistantQueriesUsed: number;

  /** These two are set only for administrators. */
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

/** A stored document or a partial update to one. */
export type UserChange = Change<UserDocument>;

/** The current time and locale, from which defaults are derived. */
export interface Moment {
  readonly now: Date;
  /** The system locale, such as "es-MX". */
  readonly locale: string | undefined;
}

export interface NewAccount {
  readonly id: string;
  readonly email: string;
  readonly name: string;
  readonly phoneNumber?: string;
  readonly company?: string;
}

/** Returns the document for a new registration: an administrator with their own tenant. */
export function createDefaultSettings(account: NewAccount, moment: Moment): UserDocument {
  return {
    ...account,
    registeredAt: moment.now.toISOString(),
    role: 'admin',
    isDisabled: false,
    isApproved: true,
    lang: initialLanguage(moment.locale),
    theme: 'system',
    primaryColor: DEFAULT_PRIMARY_COLOR,
    logo: null,
    layoutSettings: DEFAULT_LAYOUT_SETTINGS,
    activeTemplateId: null,
    libraryViewMode: 'list',
    librarySortBy: 'dateModified',
    librarySortDirection: 'asc',
    isSidebarVisible: true,
    hasSeenTutorial: false,
    canCreateKBCategories: true,
    allowedKBCategories: [],
    aiAssistantQueryLimit: 1000,
    aiAssistantQueriesUsed: 0,
    ...defaultIntegrationSettings,
  };
}

/** Falls back to Spanish, unlike the signed-out UI language. */
function initialLanguage(locale: string | undefined): Language {
  const code = locale?.toLowerCase().slice(0, 2) ?? '';
  return isLanguage(code) ? code : 'es';
}

/** The type of each member that screens show or calculate with, for `likeSample`. */
export const userSample: UserChange = {
  email: '',
  name: '',
  phoneNumber: '',
  company: '',
  registeredAt: '',
  role: 'user',
  createdBy: '',
  lang: 'en',
  theme: 'system',
  primaryColor: '',
  logo: '',
  layoutSettings: layoutSample,
  activeTemplateId: '',
  libraryViewMode: 'list',
  librarySortBy: 'title',
  librarySortDirection: 'asc',
  allowedKBCategories: [''],
  kbStorageLimit: 0,
  kbStorageUsed: 0,
  aiAssistantQueryLimit: 0,
  aiAssistantQueriesUsed: 0,
};

/** Deep-merges a stored document with the defaults, which also replace values of a wrong type. */
export function readUserDocument(id: string, document: UserChange, moment: Moment): UserDocument {
  const stored = likeSample<UserDocument>(document, userSample);
  const email = stored.email ?? '';
  const name = stored.name || email;
  const defaults = createDefaultSettings({ id, email, name }, moment);
  const merged = mergeWithDefaults(defaults, stored);
  return {
    ...merged,
    id,
    name,
    // Skip the default, which would be the time of this read.
    registeredAt: stored.registeredAt ?? undefined,
    // A missing and an empty object are equivalent, and saving can turn one into the other.
    youtubeSettings: merged.youtubeSettings ?? {},
    lang: isLanguage(merged.lang) ? merged.lang : defaults.lang,
    // An empty text is none of the choices.
    theme: merged.theme || defaults.theme,
    libraryViewMode: merged.libraryViewMode || defaults.libraryViewMode,
    librarySortBy: merged.librarySortBy || defaults.librarySortBy,
    librarySortDirection: merged.librarySortDirection || defaults.librarySortDirection,
    layoutSettings: mergeLayoutSettings(stored.layoutSettings, defaults.layoutSettings),
  };
}

/** Returns the uid of the tenant's administrator: the user's creator, or else the user. */
export function tenantOf(user: Pick<UserDocument, 'id' | 'role' | 'createdBy'>): string {
  return (user.role === 'user' && user.createdBy) || user.id;
}
