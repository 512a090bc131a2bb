import { withTimeout } from '#model/with-timeout';

const firstSoundTimeoutMs = 5000;

/**
 * Rejects for a microphone that is open but delivers nothing, not even silence: Chromium's video recorder would wait
 * for its sound, and write no picture either.
 */
export async function openMicrophone(deviceId: string | undefined): Promise<MediaStream> {
  const microphone = await navigator.mediaDevices.getUserMedia({
    audio: deviceId ? { deviceId: { exact: deviceId } } : true,
  });
  try {
    await Promise.all(microphone.getAudioTracks().map(waitForSound));
    return microphone;
  } catch (error) {
    for (const track of microphone.getTracks()) track.stop();
    throw error;
  }
}

async function waitForSound(track: MediaStreamTrack): Promise<void> {
  const sound = new MediaStreamTrackProcessor<AudioData>({ track }).readable.getReader();
  try {
    const { value } = await withTimeout(
      sound.read(),
      firstSoundTimeoutMs,
      'The microphone delivers no sound.',
    );
    value?.close();
  } finally {
    void sound.cancel();
  }
}
