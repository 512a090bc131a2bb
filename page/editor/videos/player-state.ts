/** What the gallery and the player share. */
import { create } from 'zustand';
import { openDialog } from '#page/hub/dialogs';
import { changeHub } from '#page/hub/store';

interface PlayerState {
  readonly selectedVideoIndex: number;
  readonly isVideoPlayerVisible: boolean;
  readonly isVideoEditorVisible: boolean;
  /** A cut is under way. It goes on when the player or its guide closes. */
  readonly isTrimming: boolean;
}

/**
 * Leaves out `isTrimming` on purpose: `setState` merges, so `resetPlayer` closes everything but
 * keeps the flag of a running cut.
 */
const closed = { selectedVideoIndex: 0, isVideoPlayerVisible: false, isVideoEditorVisible: false };

export const usePlayer = create<PlayerState>(() => ({ ...closed, isTrimming: false }));

export function resetPlayer(): void {
  usePlayer.setState(closed);
}

/**
 * Opens the dialog, selects the video and hides the header. The callback handed to the dialog
 * takes back the visibility and the header, but not the selected index. Whoever reads that index
 * must therefore check `isVideoPlayerVisible` too.
 */
export function openPlayer(index: number, onShown?: () => void): void {
  openDialog('videoPlayer', { onShown }, () => {
    usePlayer.setState({ isVideoPlayerVisible: false });
    changeHub({ isHeaderVisible: true });
  });
  usePlayer.setState({ selectedVideoIndex: index, isVideoPlayerVisible: true });
  changeHub({ isHeaderVisible: false });
}

export function showTrimEditor(isVideoEditorVisible: boolean): void {
  usePlayer.setState({ isVideoEditorVisible });
}

export function selectVideo(selectedVideoIndex: number): void {
  usePlayer.setState({ selectedVideoIndex });
}
