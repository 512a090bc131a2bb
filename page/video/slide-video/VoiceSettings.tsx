/*
 * Lets the user pick the gender, voice and speed of the speech and hear the result. It holds no
 * settings itself: each change goes to the owner through `onChange` as a complete new object, and
 * comes back as `value`. Only the sample is local, with its status in `useSample` and the voice it
 * was made for in `sampledVoice`. Together these decide whether the preview button stops or
 * starts.
 */
import { useState } from 'react';
import { getDefaultVoice, getVoicesForLanguage, type VoiceGender } from '#page/outside/ai';
import { IconButton } from '#page/ui/controls/Button';
import { Segment } from '#page/ui/controls/choices';
import { Select } from '#page/ui/controls/Field';
import { Slider } from '#page/ui/controls/Slider';
import { useTranslation } from '#page/ui/text/translation';
import { useSample } from '../options/use-sample';
import type { TtsSettings } from './options';
import { loadVoiceSample } from './voice-sample';

interface VoiceSettingsProps {
  /**
   * The owner must pass a voice name that goes with this language: a new one is picked here only
   * when the user chooses a gender or a voice.
   */
  readonly language: string;
  readonly value: Required<TtsSettings>;
  onChange(value: Required<TtsSettings>): void;
}

const SAMPLE_ICONS = { idle: 'play_arrow', loading: 'refresh', playing: 'stop' } as const;

/** The voice and speed of the narration, with a spoken sample. */
export function VoiceSettings({ language, value, onChange }: VoiceSettingsProps) {
  const { t } = useTranslation();
  const sample = useSample();
  const [sampledVoice, setSampledVoice] = useState<string>();
  const voices = getVoicesForLanguage(language).filter(
    ({ gender }) => gender === value.voiceGender,
  );

  // The voice list is filtered by gender, so the old name would match no option. Both fields go
  // out in one call, since a second call spreading the same `value` would undo the first.
  function chooseGender(voiceGender: VoiceGender) {
    onChange({ ...value, voiceGender, voiceName: getDefaultVoice(language, voiceGender) });
  }
  function handlePreviewVoice() {
    // After a change of voice, a press during a sample starts the new voice instead of stopping. A
    // change of speed alone keeps the name equal, so that press stops.
    if (sample.status !== 'idle' && sampledVoice === value.voiceName) return sample.stop();
    setSampledVoice(value.voiceName);
    void sample.play((signal) => loadVoiceSample(language, value, signal));
  }
  return (
    <>
      <div className="flex flex-wrap items-center gap-2">
        <Segment<VoiceGender>
          label={t('tts.voiceType')}
          choices={[
            { value: 'female', label: t('tts.female') },
            { value: 'male', label: t('tts.male') },
          ]}
          value={value.voiceGender}
          onChange={chooseGender}
        />
        <div className="flex min-w-40 flex-1 gap-2">
          <Select
            aria-label={t('tts.voiceGender')}
            className="min-w-0 flex-1"
            value={value.voiceName}
            onChange={(voiceName) => onChange({ ...value, voiceName })}
          >
            {voices.map(({ id, voiceName, label }) => (
              <option key={id} value={voiceName}>
                {label}
              </option>
            ))}
          </Select>
          {/* Not `busy`, which disables it: a second press drops the sample that is being made. */}
          <IconButton
            icon={SAMPLE_ICONS[sample.status]}
            title={t('tts.previewVoice')}
            className={sample.status === 'loading' ? '*:animate-spin' : ''}
            onClick={handlePreviewVoice}
          />
        </div>
      </div>
      <Slider
        label={`${t('tts.speakingRate')}:`}
        min={0.5}
        max={1.5}
        step={0.1}
        value={value.speakingRate}
        shown={`${value.speakingRate.toFixed(1)}x`}
        onChange={(speakingRate) => onChange({ ...value, speakingRate })}
      />
    </>
  );
}
