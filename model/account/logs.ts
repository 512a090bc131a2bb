/** The records of the usage log and the access log. */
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
