/*
 * Shows the dialog for making a video out of a guide's slides, with either a narrating voice or a
 * fixed time per step. Background and ending text come from hooks that keep them in page storage,
 * while narration, voice, duration and compression start afresh each time. Submitting collects
 * everything into one promise, which also waits for the background to be drawn. During that time
 * the form gives way to a waiting message, and useSubmission then closes the dialog and starts the
 * job. If the dialog is closed while waiting, the job does not start.
 */
import { useState } from 'react';
import { getDefaultVoice } from '#page/outside/ai';
import type { Compression } from '#page/outside/desktop';
import { Button } from '#page/ui/controls/Button';
import { Slider } from '#page/ui/controls/Slider';
import { Icon } from '#page/ui/Icon';
import { Spinner } from '#page/ui/Loader';
import { Dialog } from '#page/ui/overlays/Dialog';
import { useTranslation } from '#page/ui/text/translation';
import { initialVideoMusic, lacksMusicFile } from '../music-tracks';
import { BackgroundSection } from '../options/BackgroundSection';
import { DialogTitle } from '../options/DialogTitle';
import { EndingTextField, LabelledSwitch, SlideImitation } from '../options/fields';
import { MusicSettings } from '../options/MusicSettings';
import { SlideSwitches, useSlideSwitches } from '../options/SlideSwitches';
import { useEndingText } from '../options/stored-choices';
import { useBackground } from '../options/use-background';
import { useSubmission } from '../options/use-submission';
import { DEFAULT_SECONDS_PER_STEP } from '../step-slides';
import type { VideoHandOver } from '../video-job';
import { handleGenerateVideo } from './generate';
import { nativeName } from './language-names';
import type { SlideVideoOptions, TtsSettings } from './options';
import { VoiceSettings } from './VoiceSettings';

/**
 * Quiet enough to leave the voice in front. It is applied when the user switches narration on.
 */
const VOLUME_UNDER_NARRATION = 0.2;
/**
 * `label` is a translation key and also the stem of a second one: adding "Desc" gives the key of
 * the button's tooltip. A new entry therefore needs both texts.
 */
const COMPRESSIONS = [
  { value: 'medium', label: 'videoExport.compressionMedium' },
  { value: 'max', label: 'videoExport.compressionMax' },
] as const;

/** The options of a slide video. Submitting starts its job, and closes the dialog. */
export function VideoExportModal({ onClose, ...handOver }: VideoHandOver & { onClose(): void }) {
  const { language, logo, primaryColor, layoutSettings } = handOver.input;
  const { t } = useTranslation();
  const background = useBackground(layoutSettings);
  const switches = useSlideSwitches();
  const [endingText, setEndingText] = useEndingText();
  const [musicConfig, setMusicConfig] = useState(initialVideoMusic);
  const [ttsEnabled, setTtsEnabled] = useState(true);
  // Kept apart from the switch, so turning narration off and on again brings back the same voice.
  // Required makes sure that each setting has a value before VoiceSettings shows it.
  const [voice, setVoice] = useState<Required<TtsSettings>>({
    voiceGender: 'female',
    voiceName: getDefaultVoice(language),
    speakingRate: 1,
  });
  // In seconds, and used only while narration is off. Like the voice, it keeps its value when the
  // other mode is chosen.
  const [duration, setDuration] = useState(DEFAULT_SECONDS_PER_STEP);
  const [compression, setCompression] = useState<Compression>('medium');
  // The job's handler runs after `onClose`, so it must not depend on this component still being
  // mounted.
  const { isGenerating, submit } = useSubmission(
    (options: SlideVideoOptions) => handleGenerateVideo(handOver, options),
    onClose,
  );

  // Switching narration on replaces whatever volume the user had set with 0.2. Switching it off
  // leaves the volume alone, so a value of 0.2 stays until the user changes it.
  function switchNarration(isOn: boolean) {
    setTtsEnabled(isOn);
    if (isOn) setMusicConfig({ ...musicConfig, volume: VOLUME_UNDER_NARRATION });
  }
  // Exactly one of `durationPerStep` and `ttsSettings` is null, and that tells the job which mode
  // was chosen. With narration on, the slider's value is left out; with it off, so is the voice.
  // The slide switches are spread last and would win over an earlier field of the same name.
  async function collectOptions(): Promise<SlideVideoOptions> {
    return {
      durationPerStep: ttsEnabled ? null : duration,
      summarizeLongDescriptions: true,
      musicConfig,
      endingText,
      ttsSettings: ttsEnabled ? voice : null,
      ...(await background.resolve()),
      compression,
      ...switches.values,
    };
  }
  // A click on the backdrop is ignored, but other ways of closing work, even during the wait. This
  // differs from the dialog for recordings, which accepts its button alone. The form is unmounted
  // while waiting, yet its values are safe because their state lives in this component. The
  // actions disappear as well, and the check in `onSubmit` stops a second submit.
  return (
    <Dialog
      className="max-w-[60rem]"
      title={
        <DialogTitle
          icon="movie"
          title={t('videoExport.title')}
          subtitle={t('videoExport.subtitle')}
          badge={<LanguageBadge language={language} />}
        />
      }
      onClose={(by) => by !== 'backdrop' && onClose()}
      onSubmit={() => !isGenerating && submit(collectOptions())}
      actions={
        !isGenerating && (
          <>
            <CompressionChoice value={compression} onChange={setCompression} />
            <Button onClick={onClose}>{t('common.cancel')}</Button>
            <Button
              type="submit"
              kind="primary"
              icon="movie"
              disabled={lacksMusicFile(musicConfig)}
            >
              {t('videoExport.submit')}
            </Button>
          </>
        )
      }
    >
      {isGenerating ? (
        <Waiting title={t(ttsEnabled ? 'tts.generatingNarration' : 'videoExport.generating')} />
      ) : (
        <div className="grid grid-cols-[minmax(0,11fr)_minmax(0,9fr)] items-start gap-8">
          <div className="grid gap-4">
            <BackgroundSection background={background} logo={logo}>
              <SlideImitation primaryColor={primaryColor} {...switches.values} />
            </BackgroundSection>
            <SlideSwitches {...switches} />
          </div>
          <div className="grid grid-cols-1 gap-4">
            <section className="grid gap-3">
              <LabelledSwitch
                label={t('tts.enableNarration')}
                value={ttsEnabled}
                onChange={switchNarration}
              />
              {ttsEnabled ? (
                <VoiceSettings language={language} value={voice} onChange={setVoice} />
              ) : (
                <Slider
                  label={t('videoExport.durationLabel')}
                  min={1}
                  max={15}
                  value={duration}
                  shown={`${duration}s`}
                  onChange={setDuration}
                />
              )}
            </section>
            <hr />
            <MusicSettings config={musicConfig} onChange={setMusicConfig} />
            <hr />
            <EndingTextField value={endingText} onChange={setEndingText} />
          </div>
        </div>
      )}
    </Dialog>
  );
}

/**
 * Shows the language of the export input by its native name, not the language of the user
 * interface.
 */
function LanguageBadge({ language }: { readonly language: string }) {
  return (
    <span className="tag font-normal">
      <Icon name="language" className="text-[16px]" />
      {nativeName(language)}
    </span>
  );
}

/**
 * Works as a group of toggle buttons. `aria-pressed` tells assistive technology which one is
 * chosen, and the group's label repeats the visible caption for it.
 */
function CompressionChoice(props: {
  readonly value: Compression;
  onChange(value: Compression): void;
}) {
  const { t } = useTranslation();
  return (
    <div className="mr-auto flex items-center gap-2 text-sm">
      {t('videoExport.compression')}:
      <div className="segment" role="group" aria-label={t('videoExport.compression')}>
        {COMPRESSIONS.map(({ value, label }) => (
          <Button
            key={value}
            small
            kind="quiet"
            title={t(`${label}Desc`)}
            aria-pressed={value === props.value}
            onClick={() => props.onChange(value)}
          >
            {t(label)}
          </Button>
        ))}
      </div>
    </div>
  );
}

/**
 * Takes the place of the whole form. The status role lets screen readers announce the change
 * without moving the focus.
 */
function Waiting({ title }: { readonly title: string }) {
  const { t } = useTranslation();
  return (
    <div role="status" className="grid justify-items-center gap-2 py-32">
      <Spinner />
      <p className="text-lg font-semibold">{title}</p>
      <p className="text-muted">{t('videoExport.generatingHint')}</p>
    </div>
  );
}
