/*
 * Renders one recording result as a heading, an optional video with a download link, and a
 * numbered list of pictures. The pictures come from the click frames, and a frame with a click
 * point gets a ripple at that place.
 */
import type { Translate } from '#locales/translate';
import type { ClickFrame, RecordingResult } from '#model/capture/records';
import { urlOf } from '#page/drawing/blob-url';
import { useTranslation } from '#page/ui/translation';

/** A finished recording: its video, and its pictures in their order. */
export function Recording({ result }: { readonly result: RecordingResult }) {
  const { t } = useTranslation();
  const { file, clickFrames } = result;
  const count = clickFrames.length;
  // Player and download link share one URL; without a file both are left out.
  const video = file && urlOf(file);
  return (
    <section className="grid gap-4">
      <h3 className="text-lg font-semibold">{headingOf(t, count)}</h3>
      {count === 0 && <p className="text-muted">{t('recorder.instructionsRecording')}</p>}
      {file && (
        <>
          {/* oxlint-disable-next-line jsx-a11y/media-has-caption -- nobody has written any yet */}
          <video src={video} controls className="aspect-[auto_16/9] w-full rounded-md border" />
          <a href={video} download={fileName(file)} className="btn justify-self-start">
            {t('recorder.downloadVideo')}
          </a>
        </>
      )}
      <ol className="grid grid-cols-2 gap-4">
        {clickFrames.map((step, index) => (
          <li key={index} className="grid content-start gap-1">
            <span className="text-sm text-muted">{t('recorder.step', index + 1)}</span>
            <Picture step={step} />
          </li>
        ))}
      </ol>
    </section>
  );
}

/**
 * Picks the text by count: 0 and 1 have their own, which take no number, and from 2 on the number
 * is passed in.
 */
function headingOf(t: Translate, count: number): string {
  if (count === 0) return t('recorder.noSteps');
  return count === 1 ? t('recorder.stepsRecorded_one') : t('recorder.stepsRecorded_other', count);
}

/** Such as "VELDO 2026-12-26 07.35.31.webm", in local time. The Swedish locale gives this date order. */
function fileName({ lastModified }: File): string {
  // Windows allows no colon in a file name, so the time's colons become dots.
  return `VELDO ${new Date(lastModified).toLocaleString('sv').replaceAll(':', '.')}.webm`;
}

/** A picture with its click marked. */
function Picture({ step }: { readonly step: ClickFrame }) {
  // The click point is in the same units as width and height. Percentages keep the mark in place
  // when the picture is shown smaller: x 480 of 1920 gives left 25%.
  const { frame, width, height, clickPoint } = step;
  return (
    <figure className="relative w-fit overflow-hidden rounded-md border">
      <img src={urlOf(frame)} alt="" width={width} height={height} />
      {clickPoint && (
        <i
          className="click-ripple size-6"
          style={{
            left: `${(clickPoint.x / width) * 100}%`,
            top: `${(clickPoint.y / height) * 100}%`,
          }}
        />
      )}
    </figure>
  );
}
