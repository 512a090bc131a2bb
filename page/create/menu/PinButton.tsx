import { IconButton } from '#page/ui/controls/Button';
import { useTranslation } from '#page/ui/text/translation';
import { handleTogglePin, usePinnedShortcuts } from './pins';

/** Pins an entry to the header. It shows while its row, a `group`, has the pointer or the focus. */
export function PinButton({ id }: { readonly id: string }) {
  const { t } = useTranslation();
  const isPinned = usePinnedShortcuts().includes(id);
  return (
    <IconButton
      small
      icon="push_pin"
      title={t(isPinned ? 'common.unpin' : 'common.pin')}
      aria-pressed={isPinned}
      className={`ml-1 opacity-0 group-hover:opacity-100 group-has-focus-visible:opacity-100 ${isPinned ? '*:rotate-45' : ''}`}
      onClick={() => handleTogglePin(id)}
    />
  );
}
