import { systemPreferences } from 'electron';
import { log, messageOf } from './log';

/** Asks macOS for the microphone and the camera where it has not allowed them yet. */
export async function requestMediaAccess(): Promise<void> {
  if (process.platform !== 'darwin') return;
  try {
    for (const device of ['microphone', 'camera'] as const) {
      const status = systemPreferences.getMediaAccessStatus(device);
      log(`[Permissions] Current ${device} status: ${status}`);
      if (status === 'granted') continue;
      log(`[Permissions] Requesting ${device} permission...`);
      const granted = await systemPreferences.askForMediaAccess(device);
      const name = device === 'camera' ? 'Camera' : 'Microphone';
      log(`[Permissions] ${name} permission ${granted ? 'granted' : 'denied'}`);
    }
  } catch (error) {
    log(`[Permissions] Error requesting media permissions: ${messageOf(error)}`);
  }
}
