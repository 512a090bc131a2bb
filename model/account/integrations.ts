/**
 * How the program reaches the services that a guide can be published to. Secrets are sealed here and opened
 * only by the code that sends them; tokens of a sign-in never become part of these records.
 */
export interface WordPressSettings {
  readonly url: string;
  readonly username: string;
  /** Sealed. */
  readonly appPassword: string;
}

export interface SharePointSettings {
  readonly siteUrl: string;
  /** The app registration. */
  readonly clientId: string;
  /** The directory. */
  readonly tenantId: string;
}

export interface FtpSettings {
  readonly host: string;
  readonly port: number;
  readonly username: string;
  /** Sealed. */
  readonly pass: string;
  readonly remotePath: string;
  /** Where uploaded files can be read. */
  readonly publicUrl?: string;
}

export interface ConfluenceSettings {
  readonly url: string;
  readonly email: string;
  /** Sealed. */
  readonly apiToken: string;
}

/** The Google account that videos are uploaded to; empty after signing out. */
export interface YouTubeSettings {
  readonly userEmail?: string;
  readonly userName?: string;
  readonly userPicture?: string;
}

export interface IntegrationSettings {
  readonly wordpressSettings: WordPressSettings;
  readonly sharepointSettings: SharePointSettings;
  readonly ftpSettings: FtpSettings;
  readonly confluenceSettings: ConfluenceSettings;
}

export const defaultIntegrationSettings: IntegrationSettings = {
  wordpressSettings: { url: '', username: '', appPassword: '' },
  sharepointSettings: { siteUrl: '', clientId: '', tenantId: '' },
  ftpSettings: { host: '', port: 21, username: '', pass: '', remotePath: '/' },
  confluenceSettings: { url: '', email: '', apiToken: '' },
};

/** Members of a user document that are stored sealed. */
export const secretMembers: ReadonlySet<string> = new Set([
  'wordpressSettings.appPassword',
  'ftpSettings.pass',
  'confluenceSettings.apiToken',
]);

/** Members that old documents hold. They are neither read nor written, and every save deletes them. */
export const obsoleteMembers: ReadonlySet<string> = new Set([
  'templates',
  'sharepointSettings.accessToken',
  'sharepointSettings.refreshToken',
  'sharepointSettings.tokenExpiry',
  'sharepointSettings.userEmail',
  'youtubeSettings.accessToken',
  'youtubeSettings.refreshToken',
  'youtubeSettings.tokenExpiry',
]);
