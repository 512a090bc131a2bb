/**
 * When the disk is full, Chromium closes the databases, and never ends reading a picture that came from one before.
 * The open guides get their pictures and videos anew as soon as there is room, or each export would wait for ever.
 */
import { changePictures } from '#model/guide/frames/pictures';
import type { Guide } from '#model/guide/guide';
import { endStuckTasks } from '#page/drawing/pool/worker-pool';
import { changeHub, currentHub } from '#page/hub/store';
import { diskFullError } from '#page/outside/disk-full';
import { onMediaClosed, readMedia } from '#page/outside/guide-database';
import { readAgain, storedMedia } from './records';

const retryMs = 1000;

export function renewClosedMedia(): void {
  onMediaClosed(() => {
    changeHub({ hasClosedMedia: true });
    endStuckTasks(diskFullError);
    renewLater();
  });
}

/** By then, the save that found the disk full has ended too. */
function renewLater(): void {
  setTimeout(() => void renew().catch(renewLater), retryMs);
}

async function renew(): Promise<void> {
  const { currentGuide, fullyLoadedGuides } = currentHub();
  const guides = [...fullyLoadedGuides.values(), currentGuide];
  const stored = storedMedia(guides.filter((guide) => guide !== undefined));
  const media = await readMedia(stored.values());
  const fresh = new Map<unknown, Blob>();
  for (const [old, key] of stored) fresh.set(old, await readAgain(old, key, media));

  const renewed = (guide: Guide): Guide => ({
    ...guide,
    ...changePictures(guide, (picture) => fresh.get(picture) ?? picture),
    videoFiles: guide.videoFiles?.map((video) => {
      const file = fresh.get(video);
      return file instanceof File ? file : video;
    }),
  });
  const hub = currentHub();
  // All in the same way: a guide with other Blobs than on disk would count as changed.
  changeHub({
    currentGuide: hub.currentGuide && renewed(hub.currentGuide),
    initialGuideOnOpen: hub.initialGuideOnOpen && renewed(hub.initialGuideOnOpen),
    lastWrittenGuide: hub.lastWrittenGuide && renewed(hub.lastWrittenGuide),
    fullyLoadedGuides: new Map([...hub.fullyLoadedGuides].map(([id, one]) => [id, renewed(one)])),
    hasClosedMedia: false,
  });
}
