import type { GuideVideo } from '#model/guide/guide';
import { confirmAndDeleteVideo, exportRecordings } from '../videos/actions';
import { openPlayer, showTrimEditor } from '../videos/player-state';
import type { Row } from './command';

export interface VideoTarget {
  readonly guideId: string;
  readonly video: GuideVideo;
  readonly index: number;
}

/** The round buttons in the corner of a video's tile, from left to right. */
export const videoTileButtons: readonly Row<VideoTarget>[] = [
  {
    label: 'common.edit',
    icon: 'content_cut',
    isShown: ({ video }) => video instanceof File,
    run({ index }) {
      openPlayer(index);
      showTrimEditor(true);
    },
  },
  {
    label: 'common.download',
    icon: 'download',
    run: ({ index }) => openPlayer(index, exportRecordings),
  },
  {
    label: 'common.delete',
    icon: 'delete',
    danger: true,
    run: ({ guideId, video }) => confirmAndDeleteVideo(guideId, video),
  },
];
