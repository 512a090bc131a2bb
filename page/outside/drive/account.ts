/** Google's side of a Drive sign-in: tokens, profile and folder picker. */
import type { DriveFolder, TokenAnswer } from '#model/account/google';
import { entriesOf, membersOf, stringOr } from '#model/json';
import { googleConfiguration, googleHosts } from '../configuration';
import { desktop } from '../desktop';
import { fetchFromService } from '../web-service';

export interface GoogleProfile {
  readonly email: string | undefined;
}

/** Opens the sign-in window. Null if the user cancels or refuses; rejects if Google refuses. */
export async function signInToDrive(): Promise<TokenAnswer | null> {
  const answer = await desktop.googleOauth2();
  if (answer?.error) throw new Error(answer.error_description ?? answer.error);
  return answer?.access_token ? answer : null;
}

/** Revokes the token, which ends the whole grant. A failure is only logged. */
export async function signOutFromDrive(token: string): Promise<void> {
  try {
    const url = `${googleHosts().tokens}/revoke?${new URLSearchParams({ token })}`;
    const response = await fetchFromService({ name: 'google' }, url, {
      method: 'POST',
      headers: { 'Content-type': 'application/x-www-form-urlencoded' },
    });
    if (!response.ok) throw new Error(`Status ${response.status}`);
  } catch (error) {
    console.error('The Google token could not be revoked:', error);
  }
}

/** Null if the profile cannot be read, which does not undo a sign-in. */
export async function fetchGoogleProfile(token: string): Promise<GoogleProfile | null> {
  try {
    const url = `${googleHosts().people}/v1/people/me?personFields=names,emailAddresses,photos`;
    const response = await fetchFromService({ name: 'google' }, url, {
      headers: { Authorization: `Bearer ${token}` },
    });
    if (!response.ok) throw new Error(`Status ${response.status}`);
    const [address] = entriesOf(membersOf(await response.json()).emailAddresses);
    return { email: stringOr(membersOf(address).value, '') || undefined };
  } catch (error) {
    console.warn('The Google profile could not be read:', error);
    return null;
  }
}

/** Null if the user cancels. */
export async function showDrivePicker(accessToken: string): Promise<DriveFolder | null> {
  const developerKey = googleConfiguration()?.apiKey ?? '';
  const result = await desktop.showPicker({ accessToken, developerKey });
  if (!result || !('error' in result)) return result;
  const prefix = 'Google Picker error: ';
  throw new Error(result.error.startsWith(prefix) ? result.error : prefix + result.error);
}
