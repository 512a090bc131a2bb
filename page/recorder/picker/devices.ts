/*
 * Asks for the native permissions, lists the media devices and, for a kind without labels, briefly
 * opens a stream before listing again. Failures while asking for access are only logged, whereas a
 * failing enumeration rejects to the caller.
 */
import { desktop } from '#page/outside/desktop';

export interface Devices {
  readonly microphones: readonly MediaDeviceInfo[];
  readonly cameras: readonly MediaDeviceInfo[];
}

export const noDevices: Devices = { microphones: [], cameras: [] };

/** Lists microphones and cameras, with their labels if the user allows access. */
export async function listDevices(): Promise<Devices> {
  await requestPermissions();
  const { microphones, cameras } = await enumerate();
  // One labelled device is enough for its kind. An empty list counts as unlabelled too, so a
  // computer without a camera still gets a video request.
  const needsAudio = !microphones.some(({ label }) => label);
  const needsVideo = !cameras.some(({ label }) => label);
  if (!needsAudio && !needsVideo) return { microphones, cameras };
  if (needsAudio) await revealLabels('audio');
  if (needsVideo) await revealLabels('video');
  return enumerate();
}

async function requestPermissions(): Promise<void> {
  try {
    const status = await desktop.getMediaPermissions();
    for (const device of ['microphone', 'camera'] as const)
      if (status[device] !== 'granted') await desktop.requestMediaPermission(device);
  } catch (error) {
    console.warn('[ScreenPicker] Error with native permission APIs:', error);
  }
}

async function enumerate(): Promise<Devices> {
  const devices = await navigator.mediaDevices.enumerateDevices();
  return {
    microphones: devices.filter(({ kind }) => kind === 'audioinput'),
    cameras: devices.filter(({ kind }) => kind === 'videoinput'),
  };
}

/** Labels are empty until the page has opened a device of that kind. */
async function revealLabels(kind: 'audio' | 'video'): Promise<void> {
  try {
    const stream = await navigator.mediaDevices.getUserMedia({ [kind]: true });
    // The stream served only to reveal the labels; without the stop, the device would stay in use.
    for (const track of stream.getTracks()) track.stop();
  } catch (error) {
    const name = kind === 'audio' ? 'Audio' : 'Video';
    console.warn(`[ScreenPicker] ${name} getUserMedia fallback failed.`, error);
  }
}
