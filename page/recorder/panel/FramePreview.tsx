/*
 * Draws one captured picture with layers over it: the click's mark, a flash after a capture, and a
 * button across the whole area that opens the editor. The frame comes from the parent, while the
 * panel's and the recorder's state decide on blur and flash.
 */
import type { ClickFrame } from '#model/capture/records';
import { urlOf } from '#page/drawing/blob-url';
import { Icon } from '#page/ui/Icon';
import { useTranslation } from '#page/ui/text/translation';
import { usePanel, usePanelState, useRecorderState } from './context';

/** A captured picture with its click marked, as large as fits into the nearest size container. A click edits it. */
export function FramePreview({ frame }: { readonly frame: ClickFrame }) {
  const { width, height, clickPoint } = frame;
  const { t } = useTranslation();
  const panel = usePanel();
  const isPaused = useRecorderState((state) => state.isPaused);
  const isHovered = usePanelState((state) => state.isWindowHovered);
  const showCaptureFlash = usePanelState((state) => state.showCaptureFlash);
  // The width is the smaller of the container's width and the width that its height allows. A
  // picture of 400 by 200 in a container of 300 by 100 gets min(300, 2 * 100) = 200, and so a
  // height of 100. The mark is placed in percent to fit any size: a click at x 300 of 400 lies at
  // 75%. While paused, the edit button appears only on keyboard focus, but it takes clicks even
  // when transparent.
  return (
    <figure
      className="relative isolate overflow-hidden rounded-md outline outline-line"
      style={{ aspectRatio: width / height, width: `min(100cqw, ${(width / height) * 100}cqh)` }}
    >
      <img
        src={urlOf(frame.frame)}
        alt=""
        decoding="async"
        draggable={false}
        className={`absolute size-full ${isPaused && !isHovered ? 'blur-xs' : ''}`}
      />
      {clickPoint && (
        <i
          className="click-ripple size-4 animate-none"
          style={{
            left: `${(clickPoint.x / width) * 100}%`,
            top: `${(clickPoint.y / height) * 100}%`,
          }}
        />
      )}
      {showCaptureFlash && (
        <div className="animate-flash pointer-events-none absolute inset-0 bg-[#22c55e]/40" />
      )}
      <button
        type="button"
        aria-label={t('stepGuide.tooltips.editImage')}
        className={`absolute inset-0 grid place-items-center bg-black/45 text-white opacity-0 -outline-offset-2 transition-opacity focus-visible:opacity-100 ${isPaused ? '' : 'in-[[data-preview-area]:hover]:opacity-100'}`}
        onClick={() => panel.openEditor()}
      >
        <Icon name="edit" className="text-[40px]" />
      </button>
    </figure>
  );
}
