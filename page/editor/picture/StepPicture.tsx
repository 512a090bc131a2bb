/*
 * Draws a step's picture in a figure, together with what lies on top of it. The picture and its
 * click mark share one box, so the mark's percentages refer to the area of the picture, while the
 * button that covers the picture and the corner commands are layered above that box. A read-only
 * guide gets no covering button, no corner commands and no zoom, but keeps the mark and the video
 * sign.
 */
import { YoutubeIcon } from '#page/ui/pictures';
import { useTranslation } from '#page/ui/text/translation';
import { ImageQuestionPanel } from '../ai/ImageQuestionPanel';
import { isShown, resolve, type StepTarget } from '../commands/command';
import { Commands } from '../commands/Commands';
import { pictureButtons, pictureClicks } from '../commands/picture-controls';
import { useReadOnly } from '../open-guide';
import { LazyPicture } from './LazyPicture';

interface StepPictureProps {
  readonly target: StepTarget;
  readonly picture: Blob;
}

/** They lie in the picture's corner, or beside a picture so narrow that they would cover it. */
const BUTTONS = [
  'absolute right-2 bottom-2 flex gap-2 *:pointer-events-auto',
  '@max-[12rem]:right-auto @max-[12rem]:bottom-0 @max-[12rem]:left-full @max-[12rem]:pl-2',
  'opacity-0 transition-opacity group-hover/picture:opacity-100 has-focus-visible:opacity-100',
].join(' ');

/** A step's picture, with its click mark or the sign of a video. */
export function StepPicture({ target, picture }: StepPictureProps) {
  const { t } = useTranslation();
  const isReadOnly = useReadOnly();
  const { clickPoint, youtubeVideoId } = target.step;
  // A video takes the place of the mark. The click point is stored as fractions of the picture, so
  // x 0.9 and y 0.2 become left 90% and top 20%.
  const mark = !youtubeVideoId &&
    clickPoint && { left: `${clickPoint.x * 100}%`, top: `${clickPoint.y * 100}%` };
  // The first command shown for this target wins, so the order of `pictureClicks` decides what a
  // click does. If none is shown, no button covers the picture.
  const click = isReadOnly ? undefined : pictureClicks.find((command) => isShown(command, target));
  // A focused frame rests at 110% and grows to 115% under the pointer; others grow from 100% to
  // 102%. The wrapper's hidden overflow clips what the zoom pushes past the border.
  const zoom = target.frame?.isFocused
    ? 'scale-110 group-hover/picture:scale-115'
    : 'group-hover/picture:scale-102';
  return (
    <figure className="group/picture relative isolate mx-auto w-fit max-w-full content-center has-data-image-question:min-h-110 has-data-image-question:min-w-88">
      <div className="overflow-hidden rounded-md border">
        <div className="relative">
          <LazyPicture
            picture={picture}
            className={isReadOnly ? '' : `transition-[scale] duration-700 ease-in-out ${zoom}`}
            // Zooming about the click keeps the mark on what was clicked.
            style={mark ? { transformOrigin: `${mark.left} ${mark.top}` } : undefined}
          />
          {mark && <i className="click-ripple" style={mark} />}
          {youtubeVideoId && (
            <div className="absolute inset-0 grid place-items-center bg-black/30 text-white">
              <YoutubeIcon className="text-[80px]" title="YouTube" />
            </div>
          )}
        </div>
      </div>
      {click && (
        <button
          type="button"
          title={t(resolve(click.label, target))}
          aria-label={t(resolve(click.label, target))}
          className="absolute inset-0 rounded-md"
          onClick={() => void click.run(target, () => undefined)}
        />
      )}
      {!isReadOnly && (
        <div className="pointer-events-none @container absolute inset-0 z-10">
          <div className={BUTTONS}>
            <Commands as="icons" rows={pictureButtons} target={target} />
          </div>
        </div>
      )}
      <ImageQuestionPanel stepId={target.step.id} />
    </figure>
  );
}
