/*
 * Opens the camera through a hook and shows its stream in a video element. The hook owns the
 * stream: it asks for one per camera choice and stops its tracks when the choice changes or the
 * component unmounts. The picture component only borrows the stream that it is handed.
 */
import { useEffect, useRef, useState } from 'react';
import type { RecorderConfig } from '#model/capture/records';

/** Opens the camera if the recording wants it, until the component unmounts. */
export function useCameraStream(config: RecorderConfig | null): MediaStream | undefined {
  const { withCamera, videoDeviceId } = config ?? {};
  const [stream, setStream] = useState<MediaStream>();
  useEffect(() => {
    if (!withCamera) return undefined;
    const opening = openCamera(videoDeviceId);
    void opening.then(setStream);
    // Goes through the promise because the cleanup can run before the camera has opened. A stream
    // that arrives late still has its tracks stopped.
    return () =>
      void opening.then((opened) => opened?.getTracks().forEach((track) => track.stop()));
  }, [withCamera, videoDeviceId]);
  return stream;
}

async function openCamera(deviceId: string | undefined): Promise<MediaStream | undefined> {
  try {
    return await navigator.mediaDevices.getUserMedia({
      video: deviceId ? { deviceId: { exact: deviceId } } : true,
    });
  } catch (error) {
    // Ends as undefined instead of a rejection, so the callers above need no error path of their
    // own.
    console.error('Error accessing camera:', error);
    return undefined;
  }
}

/** The mirrored camera picture behind the controls. */
export function CameraPicture({ stream }: { readonly stream: MediaStream }) {
  const video = useRef<HTMLVideoElement>(null);
  useEffect(() => {
    // A stream is an object and not a URL, so it goes to the element's property instead of a src
    // attribute.
    if (video.current) video.current.srcObject = stream;
  }, [stream]);
  return (
    <video
      ref={video}
      autoPlay
      muted
      className="pointer-events-none absolute size-full -scale-x-100 object-cover"
    />
  );
}
