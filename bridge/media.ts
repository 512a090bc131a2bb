/** Video and audio jobs, and the music preference. */
import { type Later, longRequest, request } from './channel';

export const mediaChannels = {
  saveTempVideo: request<[token: string, file: Later], Later>('video:saveTemp'),
  transcribeAudio: longRequest<[token: string, args: Later], Later>('gemini:transcribeAudio'),
  videoAddIntroAndConvertToMp4: longRequest<[payload: Later], Later>(
    'video:addIntroAndConvertToMp4',
  ),
  videoTrim: longRequest<[payload: Later], Later>('video:trim'),
  videoConcatenateWithTransitions: longRequest<[payload: Later], Later>(
    'video:concatenateWithTransitions',
  ),
  videoConvertToWebm: longRequest<[payload: Later], Later>('video:convert-to-webm'),
  videoSaveFileTo: request<[sourcePath: string, defaultFileName: string], Later>(
    'video:saveFileTo',
  ),

  saveMusicPreference: request<[settings: Later], Later>('music:savePreference'),
  getMusicPreference: request<[], Later>('music:getPreference'),

  getYoutubeVideoInfo: longRequest<[url: string], Later>('youtube:getInfo'),
  processYoutubeVideo: longRequest<[token: string, url: string, language: string], Later>(
    'youtube:process',
  ),
};
