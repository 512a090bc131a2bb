import { useState } from 'react';
import type { GuideVideo } from '#model/guide/guide';
import { urlOf } from '#page/drawing/blob-url';

/**
 * Gives a video element its source once it is in the page. React can create an element long before that, as in a
 * dialog that is loaded on first use, and drops its early events: the metadata would go unnoticed.
 */
export function useVideoSource(video: GuideVideo | undefined) {
  const [element, ref] = useState<HTMLVideoElement | null>(null);
  const src = element && video instanceof File ? urlOf(video) : undefined;
  return { element, sourceProps: { ref, src } };
}
