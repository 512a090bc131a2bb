import { useEffect, useRef } from 'react';
import { Button, IconButton } from '#page/ui/controls/Button';
import { useTranslation } from '#page/ui/text/translation';
import { formatTime } from './labels';
import { usePlayer } from './player-state';
import { canTrim, type TrimRange } from './trim-range';
import { TrimTimeline } from './TrimTimeline';
import type { Playback } from './use-playback';

/** Lets the dialog take its new size first. */
const SCROLL_DELAY_MS = 100;

interface TrimEditorProps {
  readonly playback: Playback;
  onTrim(range: TrimRange): void;
}

/** Marks the stretch to remove from a video. */
export function TrimEditor({ playback, onTrim }: TrimEditorProps) {
  const { t } = useTranslation();
  const { duration, currentTime, isPlaying, range, setRange } = playback;
  const whole = { start: 0, end: duration };
  const isTrimming = usePlayer((player) => player.isTrimming);
  const panel = useRef<HTMLElement>(null);
  useEffect(() => {
    const reveal = () => panel.current?.scrollIntoView({ block: 'end', behavior: 'smooth' });
    const timer = setTimeout(reveal, SCROLL_DELAY_MS);
    return () => clearTimeout(timer);
  }, []);

  return (
    <section ref={panel} className="grid gap-3 rounded-md border border-line p-4">
      <h3 className="text-sm font-semibold">{t('videoEditor.title')}</h3>
      <TrimTimeline playback={playback} />
      <div className="flex flex-wrap items-center gap-2">
        <IconButton
          small
          icon={isPlaying ? 'pause' : 'play_arrow'}
          title={t(isPlaying ? 'videoEditor.pause' : 'videoEditor.play')}
          onClick={playback.togglePlaying}
        />
        <span className="mr-auto text-sm text-muted tabular-nums">
          {`${formatTime(currentTime)} / ${formatTime(duration)}`}
        </span>
        <Button small onClick={() => setRange({ ...range, start: currentTime })}>
          {t('videoEditor.setStart')}
        </Button>
        <Button small onClick={() => setRange({ ...range, end: currentTime })}>
          {t('videoEditor.setEnd')}
        </Button>
        <Button small kind="quiet" onClick={() => setRange(whole)}>
          {t('videoEditor.reset')}
        </Button>
        <Button
          small
          kind="danger"
          icon="content_cut"
          busy={isTrimming}
          disabled={!canTrim(range, duration)}
          onClick={() => onTrim(range)}
        >
          {t(isTrimming ? 'videoEditor.processingTrim' : 'videoEditor.trim')}
        </Button>
      </div>
    </section>
  );
}
