import { usePanelState } from './context';

/** Red, or yellow while Shift skips captures. It pings while the video is being recorded. */
export function RecordingDot({ isSteady }: { readonly isSteady?: boolean }) {
  const isShiftHeld = usePanelState((state) => state.isShiftHeld);
  return (
    <span className={`grid size-2.5 rounded-full ${isShiftHeld ? 'bg-[#eab308]' : 'bg-[#ef4444]'}`}>
      {!isSteady && !isShiftHeld && <span className="animate-ping rounded-full bg-inherit" />}
    </span>
  );
}
