/** Signing in to other services, and the Drive folder picker. */
import type { PickerResult, TokenAnswer } from '#model/account/google';
import type { SharePointSettings } from '#model/account/integrations';
import type { SharePointSignIn } from '#model/account/microsoft';
import type { SsoResult } from '#model/account/single-sign-on';
import { oneWay, request } from './channel';

/**
 * Passed by the main page to `showPicker`; both strings are required.
 */
export interface PickerRequest {
  readonly accessToken: string;
  readonly developerKey: string;
}

/**
 * Two pages share the picker's work: the main page awaits `showPicker`, while the picker page
 * reports a `PickerResult` through `sendPickerResult`, the one member here that the main page may
 * not call. The Google and YouTube sign-outs are one-way, so a page cannot await them or learn of
 * a failure, whereas `sharepointLogout` returns a promise. None of these requests accepts an
 * `AbortSignal`.
 */
export const connectionChannels = {
  googleOauth2: request<[], TokenAnswer | null>('google:oauth2'),
  googleRefreshToken: request<[], TokenAnswer | null>('google:refreshToken'),
  googleSignOut: oneWay('google:signOut'),
  showPicker: request<[args: PickerRequest], PickerResult>('google:showPicker'),
  sendPickerResult: oneWay<[result: PickerResult]>('google:pickerResult', 'picker'),

  youtubeOauth2: request<[], TokenAnswer | null>('youtube:oauth2'),
  youtubeRefreshToken: request<[], TokenAnswer | null>('youtube:refreshToken'),
  youtubeSignOut: oneWay('youtube:signOut'),

  sharepointLogin: request<[config: SharePointSettings], SharePointSignIn>('sharepoint:login'),
  sharepointRefreshToken: request<[config: SharePointSettings], SharePointSignIn | null>(
    'sharepoint:refreshToken',
  ),
  sharepointLogout: request<[], void>('sharepoint:logout'),

  ssoLogin: request<[args: { readonly providerId: string }], SsoResult>('sso:login'),
};
