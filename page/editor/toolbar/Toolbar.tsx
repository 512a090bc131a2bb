import { useState } from 'react';
import { useHub } from '#page/hub/store';
import { preference } from '#page/outside/preference';
import { IconButton } from '#page/ui/controls/Button';
import { type ToolbarControl, toolbarEnd, toolbarStart } from '../commands/toolbar-controls';
import { useReadOnly } from '../open-guide';
import { usePlayback } from '../read-aloud/playback';

const pinPreference = preference('stepguide_header_sticky', true);

export function Toolbar() {
  const [isPinned, setPinned] = useState(pinPreference.get);
  // In a narrow window the floating back button needs the start of the toolbar's row.
  const isBesideBackButton = useHub((hub) => !hub.isHeaderVisible) && isPinned;
  const isPlaying = usePlayback((playback) => playback.isPlaying);
  function togglePin() {
    pinPreference.set(!isPinned);
    setPinned(!isPinned);
  }
  return (
    <div
      data-pinned={isPinned || undefined}
      className={`toolbar flex-wrap ${isPinned ? 'sticky top-2 z-30' : ''} ${isBesideBackButton ? 'max-lg:ml-10' : ''} ${isPlaying ? 'invisible' : ''}`}
    >
      <Controls controls={toolbarStart} />
      <span className="flex-1" />
      <Controls controls={toolbarEnd} />
      <IconButton
        small
        icon="push_pin"
        title={isPinned ? 'Unpin header' : 'Pin header'}
        aria-pressed={isPinned}
        className={isPinned ? '*:rotate-45' : ''}
        onClick={togglePin}
      />
    </div>
  );
}

function Controls({ controls }: { readonly controls: readonly ToolbarControl[] }) {
  const mode = useReadOnly() ? 'preview' : 'editor';
  return controls.map(
    ({ Component, shownIn }, index) =>
      (shownIn === 'both' || shownIn === mode) && <Component key={index} />,
  );
}
