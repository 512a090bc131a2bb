const MEDIA_TYPE = 'audio/webm';
const ANALYSER = { fftSize: 256, smoothingTimeConstant: 0.7 };
/** The average magnitude, of 255, that counts as the full level. */
const FULL_LEVEL = 100;

export interface Recording {
  /** Stops recording and releases the microphone. The file is empty if nothing was recorded. */
  finish(): Promise<File>;
}

/**
 * Records the microphone, and reports its level from 0 to 1 in each frame. Aborting releases the
 * microphone, also one that is granted only afterwards.
 */
export async function recordMicrophone(
  onLevel: (level: number) => void,
  signal: AbortSignal,
): Promise<Recording> {
  const stream = await navigator.mediaDevices.getUserMedia({ audio: true });
  let stopMeter: (() => void) | undefined;
  function release() {
    for (const track of stream.getTracks()) track.stop();
    stopMeter?.();
    stopMeter = undefined;
  }
  try {
    signal.throwIfAborted();
    signal.addEventListener('abort', release);
    const recorder = new MediaRecorder(stream, { mimeType: MEDIA_TYPE });
    const chunks: Blob[] = [];
    recorder.addEventListener('dataavailable', ({ data }) => chunks.push(data));
    // It also stops by itself, when the microphone is unplugged.
    const stopped = new Promise((resolve) => recorder.addEventListener('stop', resolve));
    stopMeter = meterLevel(stream, onLevel);
    recorder.start();
    return {
      async finish() {
        recorder.stop();
        await stopped;
        release();
        return new File(chunks, 'dictation.webm', { type: MEDIA_TYPE });
      },
    };
  } catch (error) {
    release();
    throw error;
  }
}

/** Returns the function that stops it. */
function meterLevel(stream: MediaStream, onLevel: (level: number) => void): () => void {
  const context = new AudioContext();
  const analyser = new AnalyserNode(context, ANALYSER);
  context.createMediaStreamSource(stream).connect(analyser);
  const bins = new Uint8Array(analyser.frequencyBinCount);
  let frame = requestAnimationFrame(function measure() {
    analyser.getByteFrequencyData(bins);
    const average = bins.reduce((sum, magnitude) => sum + magnitude, 0) / bins.length;
    onLevel(Math.min(average / FULL_LEVEL, 1));
    frame = requestAnimationFrame(measure);
  });
  return () => {
    cancelAnimationFrame(frame);
    void context.close();
  };
}
