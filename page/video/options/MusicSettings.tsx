/*
 * Edits the music of one video. The whole choice is held by the caller: each control passes a
 * complete new config to `onChange`, made from the current one with a single field replaced. The
 * switch decides whether anything else is shown, and the source decides whether `TrackChoice` or
 * `FileChoice` appears. Only the playing of a sample has state here, inside `TrackChoice`, and it
 * is not part of the config.
 */
import { useId } from 'react';
import { desktop } from '#page/outside/desktop';
import { Button, IconButton } from '#page/ui/controls/Button';
import { Select } from '#page/ui/controls/Field';
import { FileChooser } from '#page/ui/controls/FileChooser';
import { Slider } from '#page/ui/controls/Slider';
import { Icon } from '#page/ui/Icon';
import { useTranslation } from '#page/ui/text/translation';
import { BUILTIN_TRACKS, type VideoMusic } from '../music-tracks';
import { LabelledSwitch } from './fields';
import { useSample } from './use-sample';

/**
 * `TrackChoice` and `FileChoice` receive these same props unchanged.
 */
interface MusicSettingsProps {
  readonly config: VideoMusic;
  onChange(config: VideoMusic): void;
  /** Default: a sample plays the whole track. */
  readonly sampleLimitMs?: number;
}

/** The background music of a video: a built-in track or the user's file, and its volume. */
export function MusicSettings(props: MusicSettingsProps) {
  const { config, onChange } = props;
  const { t } = useTranslation();
  // The shared name makes the two radio buttons one group, and a generated one keeps it apart from
  // other groups on the page.
  const group = useId();
  // The config holds 0 to 1, the slider 0 to 100. Rounding hides floating-point remains: 0.29 *
  // 100 is 28.999999999999996 and is shown as 29.
  const percent = Math.round(config.volume * 100);
  // Replaces the source alone. The chosen file and the built-in track stay in the config, so
  // switching back and forth loses neither.
  const radio = (source: VideoMusic['source']) => (
    <input
      type="radio"
      name={group}
      checked={config.source === source}
      onChange={() => onChange({ ...config, source })}
    />
  );
  return (
    <section className="grid gap-3 text-sm">
      <LabelledSwitch
        label={t('videoExport.includeMusic')}
        value={config.enabled}
        onChange={(enabled) => onChange({ ...config, enabled })}
      />
      {config.enabled && (
        <>
          <Slider
            label={t('videoExport.musicVolume')}
            min={0}
            max={100}
            value={percent}
            shown={`${percent}%`}
            onChange={(value) => onChange({ ...config, volume: value / 100 })}
          />
          <div className="flex items-center gap-2">
            <label className="flex items-center gap-2">
              {radio('default')}
              {t('videoExport.musicMelody')}
            </label>
            <Icon
              name="info"
              title={t('videoExport.musicCredit')}
              className="text-[18px] text-muted"
            />
          </div>
          {config.source === 'default' && <TrackChoice {...props} />}
          <label className="flex items-center gap-2 justify-self-start">
            {radio('custom')}
            {t('videoExport.musicCustom')}
          </label>
          {config.source === 'custom' && <FileChoice {...props} />}
        </>
      )}
    </section>
  );
}

function TrackChoice({ config, onChange, sampleLimitMs }: MusicSettingsProps) {
  const { t } = useTranslation();
  const sample = useSample();
  // Every status but idle counts, so the button can already stop a sample that is not yet
  // sounding.
  const isPlaying = sample.status !== 'idle';

  // Runs when play is pressed. It takes the volume of that moment, and gives undefined if the
  // track has no URL.
  async function loadTrack() {
    const url = await desktop.getAssetPath(`music/${config.defaultTrack}`);
    return url ? { url, volume: config.volume, limitMs: sampleLimitMs } : undefined;
  }
  function chooseTrack(defaultTrack: string) {
    // Otherwise the sample of the earlier track would go on under the new name.
    sample.stop();
    onChange({ ...config, defaultTrack });
  }
  return (
    <div className="flex gap-2">
      <Select
        aria-label={t('videoExport.musicMelody')}
        className="min-w-0 flex-1"
        value={config.defaultTrack}
        onChange={chooseTrack}
      >
        {BUILTIN_TRACKS.map(({ id, filename, label }) => (
          <option key={id} value={filename}>
            {label}
          </option>
        ))}
      </Select>
      <IconButton
        icon={isPlaying ? 'stop' : 'play_arrow'}
        title={t(isPlaying ? 'videoExport.stopPreview' : 'videoExport.previewTrack')}
        className={isPlaying ? '*:text-danger' : ''}
        onClick={() => (isPlaying ? sample.stop() : void sample.play(loadTrack))}
      />
    </div>
  );
}

/**
 * The file goes only into the config; nothing is read or stored here. Until one is chosen, a text
 * says so in place of its name.
 */
function FileChoice({ config, onChange }: MusicSettingsProps) {
  const { t } = useTranslation();
  return (
    <div className="flex min-w-0 items-center gap-2">
      <FileChooser
        accept="audio/mp3,audio/wav,audio/mpeg"
        onChoose={(file) => onChange({ ...config, file })}
      >
        {(open) => (
          <Button className="flex-none" onClick={open}>
            {t('videoExport.chooseFile')}
          </Button>
        )}
      </FileChooser>
      <span className="truncate text-muted" title={config.file?.name}>
        {config.file?.name ?? t('videoExport.noFileSelected')}
      </span>
    </div>
  );
}
