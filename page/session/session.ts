import { create } from 'zustand';
import { keepEqual } from '#model/account/fields';
import {
  defaultSettingsForLoggedOutUser,
  settingsInForce,
  type SettingsInForce,
} from '#model/account/in-force';
import type { ExportTemplate } from '#model/account/template';
import { tenantOf, type UserDocument } from '#model/account/user';
import type { KbBranding } from '#page/outside/cloud/live-documents';
import type { SignedInUser } from '#page/outside/cloud/sign-in-reports';

/** What the page was told. */
export interface Facts {
  /** Null is nobody, undefined is not known yet. */
  readonly user: SignedInUser | null | undefined;
  /** The person's document; undefined until it has arrived. */
  readonly userDocument: UserDocument | undefined;
  /** The person's own, the newest first. */
  readonly templates: readonly ExportTemplate[];
  /** What the tenant's administrator shares. */
  readonly sharedTemplates: readonly ExportTemplate[];
  /** How the tenant's knowledge base looks. */
  readonly kbBranding: KbBranding | undefined;
}

/** Who is signed in, and what holds for them. Every part changes its reference only when its value changes. */
export interface Session extends Facts {
  /** What holds now: the person's settings dressed by the active template, or a guest's. */
  readonly userSettings: SettingsInForce;
  /** The administrator whose users, knowledge base and logs these are. */
  readonly tenantId: string | undefined;
  /** Who is signed in, or what holds for them, is still to come. */
  readonly isLoading: boolean;
}

const unknown: Facts = {
  user: undefined,
  userDocument: undefined,
  templates: [],
  sharedTemplates: [],
  kbBranding: undefined,
};

const store = create<Session>(() => sessionOf(unknown));

/** Reads a part of the session: `useSession((session) => session.userSettings.theme)`. */
export function useSession<Part>(part: (session: Session) => Part): Part {
  return store(part);
}

/** The same for functions that are no components. Ask again after every `await`. */
export function currentSession(): Session {
  return store.getState();
}

/** Calls back after every change. The answer ends it. */
export function onSessionChange(callback: (session: Session, before: Session) => void): () => void {
  return store.subscribe(callback);
}

/** Takes in what has arrived. */
export function learn(facts: Partial<Facts>): void {
  const before = store.getState();
  const session = keepEqual(before, sessionOf({ ...before, ...facts }));
  if (session !== before) store.setState(session, true);
}

/** Somebody else, or nobody: nothing of the person before may stay. */
export function beginSession(user: SignedInUser | null): void {
  learn({ ...unknown, user });
}

function sessionOf(facts: Facts): Session {
  const { user, userDocument, templates, sharedTemplates, kbBranding } = facts;
  return {
    user,
    userDocument,
    templates,
    sharedTemplates,
    kbBranding,
    userSettings: settingsInForce(
      userDocument ?? defaultSettingsForLoggedOutUser,
      templates,
      sharedTemplates,
    ),
    tenantId: userDocument && tenantOf(userDocument),
    isLoading: user === undefined || (user !== null && !userDocument),
  };
}
