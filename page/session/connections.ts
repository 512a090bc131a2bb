/** Accounts with other services. There is no way to sign in to them yet. */

/** Whether an account is signed in now: Google Drive, and SharePoint. */
export const isGapiSignedIn = false;
export const isSharePointSignedIn = false;

/** A valid access token for Google Drive. */
export function getGoogleAccessToken(): Promise<string> {
  return Promise.reject(new Error('User is not signed in to Google Drive.'));
}

/** A valid access token for SharePoint. */
export function getSharePointAccessToken(): Promise<string> {
  return Promise.reject(
    new Error(
      'SharePoint authentication required or token expired. Please sign in again via the settings panel.',
    ),
  );
}
