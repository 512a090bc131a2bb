/** What pages and the desktop process exchange about Google accounts. */

/** The origins of Google's services. */
export interface GoogleHosts {
  /** The consent pages. */
  readonly accounts: string;
  /** Issues and revokes tokens. */
  readonly tokens: string;
  /** Drive, YouTube and the user-info endpoint. */
  readonly api: string;
  readonly people: string;
  /** Serves the script that loads the folder picker. */
  readonly loader: string;
}

export const publicGoogleHosts: GoogleHosts = {
  accounts: 'https://accounts.google.com',
  tokens: 'https://oauth2.googleapis.com',
  api: 'https://www.googleapis.com',
  people: 'https://people.googleapis.com',
  loader: 'https://apis.google.com',
};

/** The answer of an OAuth 2.0 token endpoint (RFC 6749, section 5). */
export interface TokenAnswer {
  readonly access_token?: string;
  /** In seconds. */
  readonly expires_in?: number;
  readonly refresh_token?: string;
  readonly error?: string;
  readonly error_description?: string;
}

export interface DriveFolder {
  readonly id: string;
  readonly name: string;
}

/** `null`: the user cancelled. */
export type PickerResult = DriveFolder | { readonly error: string } | null;
