/*
 * Reports and requests microphone and camera access, both at startup and when a page asks through
 * the bridge. On macOS the system's state is read anew each time; elsewhere access counts as
 * granted and the system is not asked.
 */
import { systemPreferences } from 'electron';
import { messageOf } from '#model/errors';
import { handle } from './bridge';
import { log } from './log';

const devices = ['microphone', 'camera'] as const;
type Device = (typeof devices)[number];

/** Only macOS prompts the user before an app may use a device. */
const needsConsent = () => process.platform === 'darwin';

const statusOf = (device: Device) =>
  needsConsent() ? systemPreferences.getMediaAccessStatus(device) : 'granted';

/** Requests microphone and camera access at startup, before a recording needs them. */
export async function requestMediaAccess(): Promise<void> {
  if (!needsConsent()) return;
  for (const device of devices) {
    const status = statusOf(device);
    log(`[Permissions] Current ${device} status: ${status}`);
    // Waiting here makes the requests run one after the other. A failure comes back as false, so
    // the camera's turn still comes after a failed microphone request.
    if (status !== 'granted') await requestAccess(device);
  }
}

export function registerMediaAccessHandlers(): void {
  handle('getMediaPermissions', () => ({
    microphone: statusOf('microphone'),
    camera: statusOf('camera'),
  }));
  handle('requestMediaPermission', (device) => !needsConsent() || requestAccess(device));
}

async function requestAccess(device: Device): Promise<boolean> {
  // The type does not bind a page at run time, so an unknown name is refused before it reaches the
  // system.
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
