/** Signing in to other services, and the Drive folder picker. */
import { type Later, oneWay, request } from './channel';

export const connectionChannels = {
  googleOauth2: request<[], Later>('google:oauth2'),
  googleRefreshToken: request<[], Later>('google:refreshToken'),
  googleSignOut: oneWay('google:signOut'),
  showPicker: request<[args: Later], Later>('google:showPicker'),
  sendPickerResult: oneWay<[result: Later]>('google:pickerResult', 'picker'),

  youtubeOauth2: request<[], Later>('youtube:oauth2'),
  youtubeRefreshToken: request<[], Later>('youtube:refreshToken'),
  youtubeSignOut: oneWay('youtube:signOut'),

  sharepointLogin: request<[config: Later], Later>('sharepoint:login'),
  sharepointRefreshToken: request<[config: Later], Later>('sharepoint:refreshToken'),
  sharepointLogout: request<[], void>('sharepoint:logout'),

  ssoLogin: request<[args: Later], Later>('sso:login'),
};
