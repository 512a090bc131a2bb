import type { Guide } from '#model/guide/guide';
import { noGuide } from '#page/hub/guide-state';
import { changeHub } from '#page/hub/store';
import { currentAuthor } from '../open-guide';

/** Puts a guide into the editor as if it had just been opened, without reading the store. */
export function pretendOpen(guide: Guide, ...embedded: readonly Guide[]): void {
  changeHub({
    ...noGuide,
    isFullyAuthenticated: true,
    view: 'viewer',
    currentGuide: guide,
    initialGuideOnOpen: guide,
    lastWrittenGuide: guide,
    openedBy: currentAuthor(),
    fullyLoadedGuides: new Map([guide, ...embedded].map((one) => [one.id, one])),
  });
}
