/** Reports how loud a stream is, from 0 to 100, on every animation frame. Returns the stop function. */
export function measureLevel(stream: MediaStream, report: (level: number) => void): () => void {
  const audio = new AudioContext();
  const analyser = audio.createAnalyser();
  analyser.fftSize = 256;
  audio.createMediaStreamSource(stream).connect(analyser);
  const loudness = new Uint8Array(analyser.frequencyBinCount);
  let next = requestAnimationFrame(measure);

  function measure() {
    analyser.getByteFrequencyData(loudness);
    const sum = loudness.reduce((all, one) => all + one, 0);
    report(Math.min(100, Math.round((sum / loudness.length) * (100 / 128))));
    next = requestAnimationFrame(measure);
  }

  return () => {
    cancelAnimationFrame(next);
    void audio.close();
    report(0);
  };
}
