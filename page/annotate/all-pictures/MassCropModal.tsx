/*
 * Lets the user apply one crop to several frames of a guide, after seeing its result on each of
 * them. The dialog holds only the list of excluded frames and derives the chosen ones from it;
 * every `Tile` shows one frame through the crop and reports clicks back. Nothing is cropped here:
 * the chosen indices go to `onConfirm`, and the caller does the rest.
 */
import { useState } from 'react';
import type { CropInfo } from '#model/guide/frames/mass-crop';
import type { Guide } from '#model/guide/guide';
import { urlOf } from '#page/drawing/blob-url';
import { Button } from '#page/ui/controls/Button';
import { Icon } from '#page/ui/Icon';
import { Dialog } from '#page/ui/overlays/Dialog';
import { useTranslation } from '#page/ui/text/translation';

/**
 * The indices point into `guide.frames`, not into its steps. `cropInfo` holds the area together
 * with the size of the picture it was made on, which the tiles need for scaling.
 */
interface MassCropModalProps {
  readonly guide: Guide;
  readonly matchingFrameIndices: readonly number[];
  readonly cropInfo: CropInfo;
  onConfirm(frameIndices: readonly number[]): void;
  onClose(): void;
}

/** A tall crop gets a narrower tile, so that a whole row fits into the dialog. */
const MAX_TILE_HEIGHT_REM = 20;

/** Previews a crop on other frames, and lets the user choose which of them get it. */
export function MassCropModal(props: MassCropModalProps) {
  const { guide, matchingFrameIndices: offered, cropInfo, onConfirm, onClose } = props;
  const { t } = useTranslation();
  // Storing the exclusions makes all frames chosen at the start, without copying the offered list
  // into the state.
  const [excluded, setExcluded] = useState<readonly number[]>([]);
  // Filtering the offer keeps its order, whatever the order of the clicks.
  const chosen = offered.filter((index) => !excluded.includes(index));
  const isAllChosen = chosen.length === offered.length;

  function toggle(index: number) {
    const others = excluded.filter((one) => one !== index);
    // With [1, 2] excluded, a click on 1 leaves [2], and another click gives [2, 1].
    setExcluded(excluded.includes(index) ? others : [...others, index]);
  }
  // Closes before it confirms, so that whatever `onConfirm` opens is not closed along with this
  // dialog. `chosen` belongs to this render and is not affected by the closing.
  function apply() {
    onClose();
    onConfirm(chosen);
  }
  return (
    <Dialog
      title={t('app.notifications.autoCrop.title')}
      className="max-w-4xl"
      onClose={onClose}
      actions={
        <>
          <Button onClick={onClose}>{t('common.cancel')}</Button>
          <Button kind="primary" icon="check_circle" disabled={!chosen.length} onClick={apply}>
            {t('app.notifications.autoCrop.apply')}
          </Button>
        </>
      }
    >
      <p className="text-muted">{t('app.notifications.autoCrop.description')}</p>
      <div className="my-3 flex items-center justify-between gap-4">
        <span role="status" className="text-sm font-semibold">
          {chosen.length} {t('app.notifications.autoCrop.selected')}
        </span>
        <Button small kind="quiet" onClick={() => setExcluded(isAllChosen ? offered : [])}>
          {t(isAllChosen ? 'common.deselectAll' : 'common.selectAll')}
        </Button>
      </div>
      <div className="-m-1 grid max-h-[55vh] auto-rows-max grid-cols-3 gap-4 overflow-y-auto p-1">
        {offered.map((index) => (
          <Tile
            key={index}
            guide={guide}
            index={index}
            crop={cropInfo}
            isChosen={!excluded.includes(index)}
            onToggle={() => toggle(index)}
          />
        ))}
      </div>
    </Dialog>
  );
}

interface TileProps {
  readonly guide: Guide;
  readonly index: number;
  readonly crop: CropInfo;
  readonly isChosen: boolean;
  onToggle(): void;
}

/**
 * Shows the crop without computing a picture: the span has the shape of the crop and hides the
 * overflow, and the whole picture is enlarged and shifted behind it.
 */
function Tile({ guide, index, crop, isChosen, onToggle }: TileProps) {
  const { t } = useTranslation();
  // An index without a frame gives undefined, and the image then has no source.
  const picture = guide.frames[index]?.sourceImage;
  // A frame that no step uses gives -1 + 1 = 0, which is falsy and becomes "?". If several steps
  // share the frame, the first one counts.
  const stepNumber = guide.steps.findIndex(({ frameIndex }) => frameIndex === index) + 1 || '?';
  const label = `${t('common.step')} ${stepNumber}`;
  // Also limits the width: a crop of 100 by 400 has the ratio 0.25, so its tile is at most 5 rem
  // wide and 20 rem high.
  const aspectRatio = crop.width / crop.height;
  // CSS takes `left` and `width` from the width of the span, `top` and `height` from its height,
  // so each part is divided by the matching side of the crop. For the area 200 by 100 at (20, 10)
  // of a 400 by 300 picture, the image gets 200 % by 300 %, at -10 % and -10 %.
  const percent = (part: number, whole: number) => `${(100 * part) / whole}%`;
  return (
    <button
      type="button"
      role="checkbox"
      aria-checked={isChosen}
      aria-label={label}
      className="card relative grid min-h-12 cursor-pointer place-items-center overflow-hidden border-2 aria-checked:border-(--primary-text)"
      onClick={onToggle}
    >
      <span
        className={`relative block w-full overflow-hidden ${isChosen ? '' : 'opacity-40'}`}
        style={{ aspectRatio, maxWidth: `${MAX_TILE_HEIGHT_REM * aspectRatio}rem` }}
      >
        <img
          src={picture && urlOf(picture)}
          alt={`Step ${stepNumber}`}
          loading="lazy"
          decoding="async"
          draggable={false}
          className="absolute max-w-none"
          style={{
            width: percent(crop.originalWidth, crop.width),
            height: percent(crop.originalHeight, crop.height),
            left: percent(-crop.x, crop.width),
            top: percent(-crop.y, crop.height),
          }}
        />
      </span>
      <span className="absolute top-2 left-2 rounded-md border bg-surface px-2 text-xs font-semibold">
        {label}
      </span>
      <Icon
        name={isChosen ? 'check_circle' : 'circle'}
        className={`absolute top-2 right-2 rounded-full text-[24px] ${isChosen ? 'bg-primary text-on-primary' : 'bg-surface text-muted'}`}
      />
    </button>
  );
}
