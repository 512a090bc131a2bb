/**
 * Connection settings for publishing targets. Secrets are sealed (encrypted) and decrypted only by
 * the code that sends them. OAuth tokens are never stored here.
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
  /** The public base URL of uploaded files. */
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

export type IntegrationKey = keyof IntegrationSettings;

export function isWordPressConfigured({ url, username, appPassword }: WordPressSettings): boolean {
  return Boolean(url && username && appPassword);
}

/** Publishing also needs a sign-in. */
export function isSharePointConfigured({
  siteUrl,
  clientId,
  tenantId,
}: SharePointSettings): boolean {
  return Boolean(siteUrl && clientId && tenantId);
}

export function isFtpConfigured({ host, username, pass }: FtpSettings): boolean {
  return Boolean(host && username && pass);
}

export function isConfluenceConfigured({ url, email, apiToken }: ConfluenceSettings): boolean {
  return Boolean(url && email && apiToken);
}

/** The member of each service that is stored sealed, or undefined if it stores no secret. */
export const secretMember = {
  wordpressSettings: 'appPassword',
  sharepointSettings: undefined,
  ftpSettings: 'pass',
  confluenceSettings: 'apiToken',
} as const satisfies {
  readonly [Key in IntegrationKey]: keyof IntegrationSettings[Key] | undefined;
};

/** Fields of a user document that are stored encrypted. */
export const secretMembers: ReadonlySet<string> = new Set(
  Object.entries(secretMember).flatMap(([key, member]) => (member ? [`${key}.${member}`] : [])),
);

/** Legacy fields. They are never read or written, and every save deletes them. */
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
