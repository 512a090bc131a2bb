/*
 * Draws the panel's title row: the recording's state, a title, switches for microphone and camera,
 * and the buttons that minimize or collapse the window. The parts that change often are components
 * of their own, so the whole row need not redraw with them. Switches appear only for what the
 * recording was set up with, and only while it is running.
 */
import { useState, type ComponentProps } from 'react';
import { IconButton } from '#page/ui/controls/Button';
import { Icon } from '#page/ui/Icon';
import { useTranslation } from '#page/ui/text/translation';
import { useIsRecording, usePanel, usePanelState, useRecorderState } from './context';
import { headerTitle } from './labels';
import { RecordingDot } from './RecordingDot';

/** The microphone's colour moves from a silent one to the loud one with its level. */
const meterColors = {
  silent: [130, 150, 130],
  silentOnCamera: [200, 230, 200],
  loud: [34, 197, 94],
};

export function PanelHeader() {
  const { t } = useTranslation();
  const panel = usePanel();
  // Without a config all three are undefined, which leaves out both switches.
  const { source, withAudio, withCamera } = panel.config ?? {};
  const isRecording = useIsRecording();
  const isPaused = useRecorderState((state) => state.isPaused);
  const isStepLimitReached = useRecorderState((state) => state.isStepLimitReached);
  const isShiftHeld = usePanelState((state) => state.isShiftHeld);
  const isHovered = usePanelState((state) => state.isWindowHovered);
  const isCameraHidden = usePanelState((state) => state.isCameraHidden);
  return (
    <header
      className={`relative flex items-center gap-1 px-2 py-1 ${withCamera ? 'dark mb-1 bg-black/85 text-white' : ''}`}
    >
      <span className="grid size-5 flex-none place-items-center">
        {isPaused ? (
          <Icon name="pause" className="animate-breathe text-[18px] text-[#eab308]" />
        ) : (
          <RecordingDot isSteady={isHovered || !isRecording} />
        )}
      </span>
      <Title text={headerTitle(t, { isStepLimitReached, isPaused, isShiftHeld, source })} />
      {withAudio && isRecording && <MicrophoneButton />}
      {withCamera && isRecording && (
        <HeaderButton
          icon={isCameraHidden ? 'videocam_off' : 'videocam'}
          title={t(isCameraHidden ? 'recorder.showCamera' : 'recorder.hideCamera')}
          isOff={isCameraHidden}
          onClick={() => panel.toggleCamera()}
        />
      )}
      <HeaderButton icon="remove" title={t('recorder.minimize')} onClick={() => panel.minimize()} />
      <HeaderButton
        icon="chevron_right"
        title={t('recorder.collapse')}
        onClick={() => panel.collapse()}
      />
    </header>
  );
}

/** One line. If that cuts it, a tooltip shows all of it. */
function Title({ text }: { readonly text: string }) {
  // Measured while the pointer moves and not once at the start, since both the text and the width
  // of the window can change.
  const [showsTooltip, setShowsTooltip] = useState(false);
  return (
    <>
      <h1
        className="min-w-0 flex-1 truncate text-xs font-semibold"
        onPointerMove={({ currentTarget: title }) =>
          setShowsTooltip(title.scrollWidth > title.clientWidth)
        }
        onPointerLeave={() => setShowsTooltip(false)}
      >
        {text}
      </h1>
      {showsTooltip && (
        <p
          role="tooltip"
          className="tooltip absolute top-full left-2 z-10 flex gap-2 wrap-anywhere"
        >
          <Icon name="description" className="text-[16px]" />
          {text}
        </p>
      )}
    </>
  );
}

/** The only component that redraws with the microphone's level. */
function MicrophoneButton() {
  const { t } = useTranslation();
  const { recorder, config } = usePanel();
  const isMuted = useRecorderState((state) => state.isMuted);
  // The icon is on only if sound is really being taken: there is a microphone, and neither pause
  // nor mute holds it back. The tooltip goes by mute alone, as that is what a click switches.
  const isOn = useRecorderState(
    (state) => state.hasMicrophone && !state.isPaused && !state.isMuted,
  );
  const level = useRecorderState((state) => state.audioLevel);
  const silent = config?.withCamera ? meterColors.silentOnCamera : meterColors.silent;
  // Mixes each colour channel by the level, from 0 for silent to 100 for loud. At level 50 without
  // a camera, 130, 150 and 130 become 82, 174 and 112.
  const channels = silent.map((from, index) =>
    Math.round(from + (((meterColors.loud[index] ?? from) - from) * level) / 100),
  );
  // An inline colour would win over the white of the off state, so it is set only while the
  // microphone is on.
  return (
    <HeaderButton
      icon={isOn ? 'mic' : 'mic_off'}
      title={t(isMuted ? 'recorder.unmute' : 'recorder.mute')}
      isOff={!isOn}
      style={isOn ? { color: `rgb(${channels.join(' ')})` } : undefined}
      onClick={() => recorder.toggleMute()}
    />
  );
}

/**
 * Takes isOff out of the props, so that only the button's own props are passed on. The class name
 * comes after them and would replace one given by a caller.
 */
function HeaderButton({
  isOff,
  ...rest
}: ComponentProps<typeof IconButton> & { readonly isOff?: boolean }) {
  return (
    <IconButton
      {...rest}
      className={`size-7 min-h-0 flex-none *:text-[18px] ${isOff ? 'bg-[#d93025] text-white' : ''}`}
    />
  );
}
