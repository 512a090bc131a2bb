/*
 * Connects the calls that pages make to the functions that do the media work, and prepares the
 * external tools these run. Most functions are registered as they are; small wrappers add the AI
 * relay or the user data folder where a page cannot supply it.
 */
import { app } from 'electron';
import type { CallProxy } from '#model/ai/protocol';
import { handle } from '../shell/bridge';
import { programFolder } from '../shell/folders';
import { log } from '../shell/log';
import { buildSetting } from '../shell/settings/build-settings';
import { concatenateVideos } from './concatenate';
import { convertToWebm } from './convert';
import { closeAllJobs } from './job';
import { assembleMp4 } from './mp4/assemble';
import { addFrames, beginClip, endClip } from './mp4/drawn-clip';
import { getMusicPreference, saveMusicPreference } from './music-preference';
import { saveFileTo } from './save-file';
import { writeToMediaFile, createMediaFile, openMediaFolder } from './shared-files';
import { configureTools, toolPath } from './tools';
import { transcribeAudio } from './transcription';
import { trimVideo } from './trim';
import { getYoutubeVideoInfo, processYoutubeVideo } from './youtube';

/** A missing tool does not stop the app: the job that needs it says how to get it. */
export function setUpMediaTools(): void {
  // A relative path is resolved against the program folder. Without a setting, the tool is looked
  // for in the search path.
  const paths = { ffmpeg: buildSetting('FFMPEG_PATH'), 'yt-dlp': buildSetting('YT_DLP_PATH') };
  configureTools({ programFolder, paths });
  log(`FFmpeg path: ${toolPath('ffmpeg')}`);
  // An ordinary quit can trigger both this listener and the one below, so closeAllJobs must bear a
  // second call. It must also finish synchronously, since Node waits for nothing after "exit".
  app.on('quit', closeAllJobs);
  // An uncaught error ends the process without "quit".
  process.on('exit', closeAllJobs);
}

export function registerMediaHandlers(callProxy: CallProxy): void {
  handle('openMediaFolder', openMediaFolder);
  handle('createMediaFile', createMediaFile);
  handle('writeToMediaFile', writeToMediaFile);

  handle('videoAddIntroAndConvertToMp4', assembleMp4);
  handle('videoBeginClip', beginClip);
  handle('videoAddFrames', addFrames);
  handle('videoEndClip', endClip);
  handle('videoTrim', trimVideo);
  handle('videoConvertToWebm', convertToWebm);
  // Despite the name of the call, the clips follow each other directly, without transitions or
  // sound.
  handle('videoConcatenateWithTransitions', concatenateVideos);
  handle('videoSaveFileTo', saveFileTo);

  const userData = app.getPath('userData');
  handle('saveMusicPreference', (settings) => saveMusicPreference(userData, settings));
  handle('getMusicPreference', () => getMusicPreference(userData));

  handle('transcribeAudio', (token, request, signal) =>
    transcribeAudio(callProxy, token, request, signal),
  );

  handle('getYoutubeVideoInfo', getYoutubeVideoInfo);
  // The signal has to be passed on, or a cancelled call would leave its work running.
  handle('processYoutubeVideo', (token, url, language, signal) =>
    processYoutubeVideo(callProxy, { token, url, language }, signal),
  );
}
