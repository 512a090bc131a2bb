// Chromium's insertable streams, which TypeScript's DOM library lacks.

declare class MediaStreamTrackProcessor<Data extends VideoFrame | AudioData> {
  constructor(options: { track: MediaStreamTrack; maxBufferSize?: number });
  readonly readable: ReadableStream<Data>;
}

declare class MediaStreamTrackGenerator extends MediaStreamTrack {
  constructor(options: { kind: 'video' });
  readonly writable: WritableStream<VideoFrame>;
}
