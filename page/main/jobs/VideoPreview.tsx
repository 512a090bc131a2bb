import { type ComponentProps, useEffect, useRef } from 'react';
import { PublishableVideoPreview } from '#page/publish/youtube/PublishableVideoPreview';
import { Bell } from './Bell';

/** The preview of a finished video. The header's bell stays usable above it. */
export function VideoPreview(
  props: Omit<ComponentProps<typeof PublishableVideoPreview>, 'children'>,
) {
  return (
    <PublishableVideoPreview {...props}>
      <LiftedBell />
    </PublishableVideoPreview>
  );
}

/** Inside the dialog for the keyboard, and at its usual place for the eye. */
function LiftedBell() {
  const element = useRef<HTMLDivElement>(null);
  // Not a layout effect: it must enter the top layer after the dialog.
  useEffect(() => element.current?.showPopover(), []);
  return (
    <div
      ref={element}
      popover="manual"
      className="inset-auto top-[max(var(--titlebar-height)+12px,anchor(--bell_top))] left-[anchor(--bell_left)] overflow-visible rounded-md bg-surface text-ink"
    >
      <Bell />
    </div>
  );
}
