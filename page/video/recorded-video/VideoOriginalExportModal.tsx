/*
 * Shows the dialog for exporting a guide's recordings as one video, and hands the user's choices
 * to the job that makes it. Background, ending text and music track are kept in page storage as
 * they change, so they survive a cancelled dialog; the choice of recording lasts as long as the
 * dialog. On submit, the choices are collected into a promise that resolves once the background
 * has been drawn. useSubmission waits for it, closes the dialog and then starts the job, so
 * closing earlier means that no job starts.
 */
import { useEffect, useState } from 'react';
import type { Guide } from '#model/guide/guide';
import { formatRecordingDate, recordedAt } from '#model/guide/recording-date';
import { Button } from '#page/ui/controls/Button';
import { Field, Select } from '#page/ui/controls/Field';
import { Icon } from '#page/ui/Icon';
import { Notice } from '#page/ui/notices';
import { Dialog } from '#page/ui/overlays/Dialog';
import { useTranslation } from '#page/ui/text/translation';
import { initialVideoMusic, lacksMusicFile, storedTrack } from '../music-tracks';
import { BackgroundSection } from '../options/BackgroundSection';
import { DialogTitle } from '../options/DialogTitle';
import { EndingTextField } from '../options/fields';
import { MusicSettings } from '../options/MusicSettings';
import { useEndingText } from '../options/stored-choices';
import { useBackground } from '../options/use-background';
import { useSubmission } from '../options/use-submission';
import type { VideoHandOver } from '../video-job';
import {
  handleGenerateVideoOriginal,
  type RecordedVideoExportOptions,
  type RecordingChoice,
} from './generate';

/**
 * Passed to the music settings as the limit of a sample, in milliseconds: ten seconds.
 */
const MUSIC_SAMPLE_MS = 10_000;

interface VideoOriginalExportProps extends VideoHandOver {
  onClose(): void;
}

/** The options of a video made of the guide's recordings. Submitting starts its job, and closes the dialog. */
export function VideoOriginalExportModal({ onClose, ...handOver }: VideoOriginalExportProps) {
  // `handOver` is everything but `onClose`. It goes to the job unchanged, so a new field of
  // VideoHandOver needs no change here.
  const { guide, logo, layoutSettings } = handOver.input;
  const { t } = useTranslation();
  const hasSeveral = (guide.videoFiles?.length ?? 0) > 1;
  const background = useBackground(layoutSettings);
  // With two or more recordings the dialog starts on "all". Otherwise it starts on index 0 and the
  // list is not shown. A guide without recordings also gets 0, and the job then fails with the
  // message for an invalid video file.
  const [selectedVideoIndex, selectVideo] = useState<RecordingChoice>(hasSeveral ? 'all' : 0);
  const [musicConfig, setMusicConfig] = useState(initialVideoMusic);
  const [endingText, setEndingText] = useEndingText();
  const { isGenerating, submit } = useSubmission(
    (options: RecordedVideoExportOptions) => handleGenerateVideoOriginal(handOver, options),
    onClose,
  );
  // The track is stored on opening and at each change, without waiting for a submit. The rest of
  // the music configuration is remembered by the job's handler, once the options are complete.
  useEffect(() => void storedTrack.set(musicConfig.defaultTrack), [musicConfig.defaultTrack]);

  // Takes the values of the render in which the user submitted. What is changed while the
  // background is being drawn does not reach the job.
  async function collectOptions(): Promise<RecordedVideoExportOptions> {
    return { musicConfig, selectedVideoIndex, endingText, ...(await background.resolve()) };
  }
  // One blur in one frame is enough. Annotations belong to the frames and are not part of the
  // recordings, hence the warning that the blurred content can be seen in the video.
  const hasBlurs = guide.frames.some(({ annotations }) =>
    annotations.some(({ type }) => type === 'blur'),
  );
  // A close request counts only if it comes from the dialog's button, so Escape or a click outside
  // cannot discard the choices. The check of `isGenerating` keeps a second submit from replacing
  // the promise that is already pending.
  return (
    <Dialog
      className="max-w-[60rem]"
      title={
        <DialogTitle
          icon="videocam"
          title={t('videoOriginalExport.title')}
          subtitle={t('videoOriginalExport.subtitle')}
        />
      }
      onClose={(by) => by === 'button' && onClose()}
      onSubmit={() => !isGenerating && submit(collectOptions())}
      actions={
        <>
          <Button onClick={onClose}>{t('common.cancel')}</Button>
          <Button
            type="submit"
            kind="primary"
            icon="play_arrow"
            busy={isGenerating}
            disabled={lacksMusicFile(musicConfig)}
          >
            {t('videoOriginalExport.action')}
          </Button>
        </>
      }
    >
      {hasBlurs && (
        <Notice tone="warning" className="mb-4">
          {t('videoOriginalExport.blursAreVisible', t('export.video'))}
        </Notice>
      )}
      <div className="grid items-start gap-8 md:grid-cols-[minmax(0,11fr)_minmax(0,9fr)]">
        <BackgroundSection background={background} logo={logo}>
          <RecordingImitation />
        </BackgroundSection>
        <div className="grid grid-cols-1 gap-4">
          {hasSeveral && (
            <>
              <RecordingField guide={guide} value={selectedVideoIndex} onChange={selectVideo} />
              <hr />
            </>
          )}
          <MusicSettings
            config={musicConfig}
            sampleLimitMs={MUSIC_SAMPLE_MS}
            onChange={setMusicConfig}
          />
          <hr />
          <EndingTextField value={endingText} onChange={setEndingText} />
        </div>
      </div>
    </Dialog>
  );
}

/** Stands for the recording in the preview. Its colours do not follow the theme. */
function RecordingImitation() {
  return (
    <div className="absolute inset-x-[17.5%] inset-y-[20%] grid place-items-center rounded-md bg-[#d1d5db] text-[#6b7280]">
      <Icon name="play_circle" className="text-[40px]" />
    </div>
  );
}

interface RecordingFieldProps {
  readonly guide: Guide;
  readonly value: RecordingChoice;
  onChange(value: RecordingChoice): void;
}

/**
 * Option values are strings in the DOM, while RecordingChoice holds numbers. "all" passes through
 * as it is, and "1" becomes the index 1, which is the second recording.
 */
function RecordingField({ guide, value, onChange }: RecordingFieldProps) {
  const { t } = useTranslation();
  return (
    <Field
      label={t('videoOriginalExport.selectVideo')}
      hint={value === 'all' ? t('videoOriginalExport.exportAllHint') : undefined}
    >
      <Select
        value={String(value)}
        onChange={(next) => onChange(next === 'all' ? next : Number(next))}
      >
        <option value="all">{t('videoOriginalExport.exportAll')}</option>
        {[...(guide.videoFiles ?? []).keys()].map((index) => (
          <option key={index} value={index}>
            {recordingLabel(guide, index)}
          </option>
        ))}
      </Select>
    </Field>
  );
}

/** As on the recording's tile in the editor. */
function recordingLabel(guide: Guide, index: number): string {
  // `||` rather than `??` makes an empty name fall back to the date as well. In a guide in de-DE,
  // an unnamed recording of 2025-01-02T15:04 is listed as "02.01.2025 15:04". The language is the
  // guide's, not that of the user interface.
  const { date, time } = formatRecordingDate(recordedAt(guide, index), guide.language);
  return guide.videoNames?.[index] || `${date} ${time}`;
}
