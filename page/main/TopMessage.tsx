/*
 * Shows the hub's `topNotification` as a popover and renders nothing while there is none. The type
 * of the message picks its icon, tone and role. A persistent message can be closed by its button,
 * which clears the same hub field that brought it here.
 */
import { useLayoutEffect, useRef } from 'react';
import { setTopNotification } from '#page/hub/messages';
import type { TopMessage as Message } from '#page/hub/state';
import { useHub } from '#page/hub/store';
import { Icon } from '#page/ui/Icon';
import type { Glyph } from '#page/ui/glyphs';
import { IconButton } from '#page/ui/Button';
import { useTranslation } from '#page/ui/translation';

/**
 * The Record makes the compiler ask for an entry for each new message type; 'processing' is left
 * out because it shows a spinner.
 */
const signs: Readonly<
  Record<Exclude<Message['type'], 'processing'>, { readonly icon: Glyph; readonly tone: string }>
> = {
  success: { icon: 'check_circle', tone: 'tone-success' },
  info: { icon: 'info', tone: 'tone-info' },
  error: { icon: 'error', tone: 'tone-danger' },
};

/** The one short message of the window, over whatever else is there. */
export function TopMessage() {
  const shown = useHub((hub) => hub.topNotification);
  // A new key mounts a fresh box, so the animation and `showPopover` run again even if the text is
  // the same.
  return shown && <Shown key={shown.key} shown={shown} />;
}

function Shown({ shown: { message, type, persistent } }: { readonly shown: Message }) {
  const { t } = useTranslation();
  const box = useRef<HTMLDivElement>(null);
  // In the browser's top layer, or an open dialog would hide it.
  useLayoutEffect(() => box.current?.showPopover(), []);
  const sign = type === 'processing' ? undefined : signs[type];
  return (
    <div
      ref={box}
      popover="manual"
      role={type === 'error' ? 'alert' : 'status'}
      className={`notice animate-fade-in-down inset-auto top-[calc(var(--titlebar-height)+72px)] left-1/2 max-w-[min(640px,90vw)] shadow-md ${sign?.tone ?? 'bg-raised'}`}
    >
      {sign ? <Icon name={sign.icon} /> : <span className="spinner text-primary" />}
      <span className="min-w-0 wrap-anywhere select-text">{message}</span>
      {persistent && type !== 'processing' && (
        <IconButton
          small
          icon="close"
          title={t('common.close')}
          className="-my-1.5 -mr-2"
          onClick={() => setTopNotification(undefined)}
        />
      )}
    </div>
  );
}
