import { type SyntheticEvent, useRef, useState } from 'react';
import type { GuideVideo } from '#model/guide/guide';
import type { TrimRange } from './trim-range';
import { useVideoSource } from './use-video-source';

/** Beyond the end of any video. */
const FAR_SECONDS = 1e101;

type VideoEvent = SyntheticEvent<HTMLVideoElement>;

export type Playback = ReturnType<typeof usePlayback>['playback'];

/** Follows and controls a video element, on which `videoProps` are spread. `duration` is 0 until it is known. */
export function usePlayback(file: GuideVideo | undefined) {
  const { element, sourceProps } = useVideoSource(file);
  const [duration, setDuration] = useState(0);
  const [currentTime, setCurrentTime] = useState(0);
  const [isPlaying, setPlaying] = useState(false);
  const [range, setRange] = useState<TrimRange>({ start: 0, end: 0 });
  const isMeasuring = useRef(false);

  /** The trim marks of a new video stand at its ends. */
  function startWith(seconds: number) {
    setDuration(seconds);
    setRange({ start: 0, end: seconds });
  }

  /** A recorder writes no duration into its file. The player finds it by seeking to the end. */
  function handleVideoMetadata({ currentTarget: video }: VideoEvent) {
    isMeasuring.current = !Number.isFinite(video.duration);
    if (isMeasuring.current) seekTo(video, FAR_SECONDS);
    else startWith(video.duration);
  }
  function handleTimeUpdate({ currentTarget: video }: VideoEvent) {
    if (!isMeasuring.current) return setCurrentTime(video.currentTime);
    if (!Number.isFinite(video.duration)) return;
    isMeasuring.current = false;
    video.pause();
    seekTo(video, 0);
    // Unless somebody asks for its next picture, Chromium can go on showing the end of a paused video.
    video.requestVideoFrameCallback(() => {});
    startWith(video.duration);
  }
  function handleEmptied() {
    startWith(0);
    setCurrentTime(0);
    setPlaying(false);
  }
  return {
    videoProps: {
      ...sourceProps,
      onLoadedMetadata: handleVideoMetadata,
      onTimeUpdate: handleTimeUpdate,
      onEmptied: handleEmptied,
      onPlay: () => setPlaying(true),
      onPause: () => setPlaying(false),
    },
    playback: {
      element,
      duration,
      currentTime,
      isPlaying,
      range,
      setRange,
      seek(time: number) {
        if (element) seekTo(element, time);
        setCurrentTime(time);
      },
      togglePlaying() {
        if (isPlaying) element?.pause();
        else element?.play().catch((error: unknown) => console.warn('[Player] Not played:', error));
      },
    },
  };
}

function seekTo(video: HTMLVideoElement, time: number): void {
  video.currentTime = time;
}
