/** The records of the usage log and the access log. */
import { likeSample } from '../stored-record';
import type { UserDocument } from './user';

export interface UsageEvent {
  readonly userId: string;
  /** The user's tenant. */
  readonly adminId: string;
  readonly action: 'guide_created' | 'guide_viewed';
  readonly guideId: string;
  readonly guideTitle: string;
}

export interface AccessEvent {
  readonly userId: string;
  readonly email: string;
  readonly role: UserDocument['role'];
  /** The version of the program. */
  readonly version: string;
  readonly username: string;
}

/** What an event gains when it is read back. */
interface Logged {
  readonly id: string;
  /** In ISO 8601, UTC. */
  readonly timestamp: string;
}

export type UsageLogEntry = UsageEvent & Logged;
export type AccessLogEntry = AccessEvent & Logged;

type Stored = Readonly<Record<string, unknown>>;

const noAccess: AccessEvent & { readonly timestamp: string } = {
  userId: '',
  email: '',
  role: 'user',
  version: '',
  username: '',
  timestamp: '',
};

/** Returns undefined for an entry without a user, a role or a time. */
export function readAccessEntry(id: string, stored: Stored): AccessLogEntry | undefined {
  const entry = likeSample<AccessLogEntry>(stored, noAccess);
  const { userId, role, timestamp } = entry;
  if (!userId || !role || !timestamp || Number.isNaN(Date.parse(timestamp))) return undefined;
  return { ...noAccess, ...entry, id, userId, role, timestamp };
}

const noUsage: UsageEvent = {
  userId: '',
  adminId: '',
  action: 'guide_viewed',
  guideId: '',
  guideTitle: '',
};

/** Returns undefined for an entry without a user, a tenant or an action. */
export function readUsageEntry(
  id: string,
  stored: Stored,
  timestamp: string,
): UsageLogEntry | undefined {
  const entry = likeSample<UsageEvent>(stored, noUsage);
  const { userId, adminId, action } = entry;
  if (!userId || !adminId || !action) return undefined;
  return { ...noUsage, ...entry, id, userId, adminId, action, timestamp };
}
