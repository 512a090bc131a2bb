/** Accounts with other services. There is no way to sign in to them yet, so none is ever signed in. */

/** Whether Google's page client is there. */
export const isGapiInitialized = false;

/** Whether an account is signed in now: Google Drive, and SharePoint. */
export const isGapiSignedIn = false;
export const isSharePointSignedIn = false;

/** The profile of the account with Google Drive. */
export const gapiUser = null;

export const signInToGoogle = () => refuse('Signing in to Google Drive is not available yet.');
export const signInToYouTube = () => refuse('Signing in to YouTube is not available yet.');
export const signInToSharePoint = () => refuse('Signing in to SharePoint is not available yet.');

export const signOutFromGoogle = () => refuse('User is not signed in to Google Drive.');
export const signOutFromYouTube = () => refuse('User is not signed in to YouTube.');
export const signOutFromSharePoint = () => refuse('User is not signed in to SharePoint.');

/** A valid access token for Google Drive. */
export const getGoogleAccessToken = () => refuse('User is not signed in to Google Drive.');

/** A valid access token for SharePoint. */
export const getSharePointAccessToken = () =>
  refuse(
    'SharePoint authentication required or token expired. Please sign in again via the settings panel.',
  );

function refuse(reason: string): Promise<never> {
  return Promise.reject(new Error(reason));
}
