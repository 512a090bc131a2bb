import { systemPreferences } from 'electron';
import { handle } from './bridge';
import { log, messageOf } from './log';

const devices = ['microphone', 'camera'] as const;
type Device = (typeof devices)[number];

/** Only macOS asks the user before a program may use a device. */
const systemAsks = () => process.platform === 'darwin';

const statusOf = (device: Device) =>
  systemAsks() ? systemPreferences.getMediaAccessStatus(device) : 'granted';

/** Asks for the microphone and the camera at the start, before a recording needs them. */
export async function requestMediaAccess(): Promise<void> {
  if (!systemAsks()) return;
  for (const device of devices) {
    const status = statusOf(device);
    log(`[Permissions] Current ${device} status: ${status}`);
    if (status !== 'granted') await askFor(device);
  }
}

export function answerMediaAccess(): void {
  handle('getMediaPermissions', () => ({
    microphone: statusOf('microphone'),
    camera: statusOf('camera'),
  }));
  handle('requestMediaPermission', (device) => !systemAsks() || askFor(device));
}

async function askFor(device: Device): Promise<boolean> {
  if (!devices.includes(device)) return false;
  log(`[Permissions] Requesting ${device} permission...`);
  try {
    const granted = await systemPreferences.askForMediaAccess(device);
    const name = device === 'camera' ? 'Camera' : 'Microphone';
    log(`[Permissions] ${name} permission ${granted ? 'granted' : 'denied'}`);
    return granted;
  } catch (error) {
    log(`[Permissions] Error requesting media permissions: ${messageOf(error)}`);
    return false;
  }
}
