import { type SyntheticEvent, useRef, useState } from 'react';
import type { GuideVideo } from '#model/guide/guide';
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
  const isMeasuring = useRef(false);

  /** A recorder writes no duration into its file. The player finds it by seeking to the end. */
  function handleVideoMetadata({ currentTarget: video }: VideoEvent) {
    isMeasuring.current = !Number.isFinite(video.duration);
    if (isMeasuring.current) seekTo(video, FAR_SECONDS);
    else setDuration(video.duration);
  }
  function handleTimeUpdate({ currentTarget: video }: VideoEvent) {
    if (!isMeasuring.current) return setCurrentTime(video.currentTime);
    if (!Number.isFinite(video.duration)) return;
    isMeasuring.current = false;
    video.pause();
    seekTo(video, 0);
    setDuration(video.duration);
  }
  function handleEmptied() {
    setDuration(0);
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
