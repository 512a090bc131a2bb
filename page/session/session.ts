import { create } from 'zustand';
import {
  defaultSettingsForLoggedOutUser,
  effectiveSettings,
  type EffectiveSettings,
} from '#model/account/effective-settings';
import { reuseEqualParts } from '#model/account/fields';
import type { ExportTemplate } from '#model/account/template';
import { tenantOf, type UserDocument } from '#model/account/user';
import type { KbBranding } from '#model/knowledge/records';
import type { SignedInUser } from '#page/outside/cloud/accounts/auth-events';

/** The session state received from the cloud. */
export interface SessionData {
  /** `null` when signed out, `undefined` while the auth state is loading. */
  readonly user: SignedInUser | null | undefined;
  /** The user's document; `undefined` until it has loaded. */
  readonly userDocument: UserDocument | undefined;
  /** The user's own templates, newest first. */
  readonly templates: readonly ExportTemplate[];
  /** Templates shared by the tenant's administrator. */
  readonly sharedTemplates: readonly ExportTemplate[];
  /** Branding of the tenant's knowledge base. */
  readonly kbBranding: KbBranding | undefined;
}

/** The current user and settings. A field's reference changes only when its value does. */
export interface Session extends SessionData {
  /** The effective settings: the user's with the active template applied, or the guest's. */
  readonly userSettings: EffectiveSettings;
  /** The uid of the administrator who owns the tenant's users, knowledge base and logs. */
  readonly tenantId: string | undefined;
  /** True until the auth state and the user's document have loaded. */
  readonly isLoading: boolean;
}

const initialData: SessionData = {
  user: undefined,
  userDocument: undefined,
  templates: [],
  sharedTemplates: [],
  kbBranding: undefined,
};

const store = create<Session>(() => deriveSession(initialData));

/** Subscribes to part of the session: `useSession((session) => session.userSettings.theme)`. */
export function useSession<Part>(part: (session: Session) => Part): Part {
  return store(part);
}

/** Returns the session outside React. Call it again after every `await`. */
export function currentSession(): Session {
  return store.getState();
}

/** Subscribes to changes. Returns the unsubscribe function. */
export function onSessionChange(callback: (session: Session, before: Session) => void): () => void {
  return store.subscribe(callback);
}

/** Merges `data` into the session. Subscribers are notified only if something changed. */
export function updateSession(data: Partial<SessionData>): void {
  const before = store.getState();
  const session = reuseEqualParts(before, deriveSession({ ...before, ...data }));
  if (session !== before) store.setState(session, true);
}

/** Resets the session for a new user (`null`: signed out), dropping the previous user's data. */
export function beginSession(user: SignedInUser | null): void {
  updateSession({ ...initialData, user });
}

function deriveSession(data: SessionData): Session {
  const { user, userDocument, templates, sharedTemplates, kbBranding } = data;
  return {
    user,
    userDocument,
    templates,
    sharedTemplates,
    kbBranding,
    userSettings: effectiveSettings(
      userDocument ?? defaultSettingsForLoggedOutUser,
      templates,
      sharedTemplates,
    ),
    tenantId: userDocument && tenantOf(userDocument),
    isLoading: user === undefined || (user !== null && !userDocument),
  };
}
