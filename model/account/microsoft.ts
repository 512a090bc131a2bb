/** What pages and the desktop process exchange about Microsoft accounts. */

export interface MicrosoftHosts {
  /** The origin of the identity platform. */
  readonly login: string;
  readonly graph: string;
}

export const publicMicrosoftHosts: MicrosoftHosts = {
  login: 'https://login.microsoftonline.com',
  graph: 'https://graph.microsoft.com',
};

export interface SharePointSignIn {
  readonly userEmail: string;
  readonly accessToken: string;
  readonly refreshToken?: string;
  /** In milliseconds since the epoch. */
  readonly tokenExpiry: number;
}
