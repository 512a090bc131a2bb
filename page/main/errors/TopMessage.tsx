/*
 * Shows the hub's errors and its one short notification in two popovers of the browser's top
 * layer. `TopMessage` picks what to show, `TopPopover` opens it and keeps it above dialogs, and
 * `Notice` draws a single message. The container of the errors reports its height through
 * `reserveRoom`, so that the page can make way; the short message reserves nothing.
 */
import { type ReactNode, useEffect, useLayoutEffect, useRef } from 'react';
import { closeError, distinctMessages, setTopNotification } from '#page/hub/messages';
import type { TopMessage as Message } from '#page/hub/state';
import { useHub } from '#page/hub/store';
import { IconButton } from '#page/ui/controls/Button';
import type { Glyph } from '#page/ui/glyphs';
import { Icon } from '#page/ui/Icon';
import { onPopoverOpen, raise } from '#page/ui/overlays/top-layer';
import { Details, splitDetails } from '#page/ui/text/Details';
import { useTranslation } from '#page/ui/text/translation';
import { reserveRoom } from './room';
import './top-messages.css';

/**
 * `processing` is left out because it shows a spinner in place of an icon.
 */
const signs: Readonly<
  Record<Exclude<Message['type'], 'processing'>, { readonly icon: Glyph; readonly tone: string }>
> = {
  success: { icon: 'check_circle', tone: 'tone-success' },
  info: { icon: 'info', tone: 'tone-info' },
  error: { icon: 'error', tone: 'tone-danger' },
};

/** Older errors wait until newer ones are closed, so that they never fill the window. */
const maxVisibleErrors = 3;

/** The errors, and the one short message. While a style change can be undone, only errors show. */
export function TopMessage() {
  const isStyleOffered = useHub((hub) => hub.guideUndoState?.task === 'style');
  // The notification is only hidden, not removed from the hub, so it can reappear when the undo
  // offer ends before it does.
  const message = useHub(({ topNotification: shown }) =>
    isStyleOffered && shown?.type !== 'error' ? undefined : shown,
  );
  // An empty array would still count as shown, so it is turned into undefined below. With five
  // distinct texts, `slice` keeps the last three; closing one lets an older one move in.
  const errors = useHub((hub) => hub.topErrors);
  return (
    <>
      <TopPopover shown={errors.length ? errors : undefined} className="top-errors">
        <div ref={reserveRoom}>
          {distinctMessages(errors)
            .slice(-maxVisibleErrors)
            .map((text) => (
              <Notice key={text} type="error" text={text} onClose={() => closeError(text)} />
            ))}
        </div>
      </TopPopover>
      <TopPopover shown={message} className="top-message">
        {message && (
          <Notice
            key={message.key}
            type={message.type}
            text={message.message}
            onClose={message.persistent ? () => setTopNotification(undefined) : undefined}
          />
        )}
      </TopPopover>
    </>
  );
}

/**
 * `shown` is compared by identity: a new object reopens the popover, even if its content is equal.
 */
interface TopPopoverProps {
  /** Undefined closes it. */
  readonly shown: object | undefined;
  readonly className: string;
  readonly children: ReactNode;
}

/** Stays above dialogs, also above those that open later. */
function TopPopover({ shown, className, children }: TopPopoverProps) {
  const popover = useRef<HTMLDivElement>(null);
  // An open popover keeps its place in the top layer, so it is closed first to come out on top
  // when it reopens. A layout effect does this before the browser paints, so no gap is visible.
  useLayoutEffect(() => {
    popover.current?.togglePopover(false);
    popover.current?.togglePopover(shown !== undefined);
  }, [shown]);
  // Reacts to the dialog itself or to a popover with the dialog as a direct child. A message
  // popover matches neither, so its own reopening does not start another round. Aborting on
  // unmount ends the listening.
  useEffect(() => {
    const listening = new AbortController();
    onPopoverOpen((opened) => {
      const isDialog = opened.matches('[aria-modal], :has(> [aria-modal])');
      if (isDialog && popover.current?.matches(':popover-open')) raise(popover.current);
    }, listening.signal);
    return () => listening.abort();
  }, []);
  return (
    <div
      ref={popover}
      popover="manual"
      className={`inset-x-0 bottom-auto overflow-visible bg-transparent ${className}`}
    >
      {shown && children}
    </div>
  );
}

/** Where the page leaves room for the errors, which would otherwise cover controls until they are closed. */
export function TopErrorsRoom() {
  return <div className="top-errors-room" />;
}

interface NoticeProps {
  readonly type: Message['type'];
  readonly text: string;
  readonly onClose?: () => void;
}

function Notice({ type, text, onClose }: NoticeProps) {
  const { t } = useTranslation();
  // Without a sign there is no close button either, even if `onClose` is given: a running process
  // cannot be dismissed here.
  const sign = type === 'processing' ? undefined : signs[type];
  const [summary, details] = splitDetails(text);
  return (
    <div
      role={type === 'error' ? 'alert' : 'status'}
      className={`notice animate-fade-in-down ${sign?.tone ?? 'bg-raised'}`}
    >
      {sign ? <Icon name={sign.icon} /> : <span className="spinner text-primary" />}
      <div className="min-w-0 wrap-anywhere select-text">
        {summary}
        {details && <Details>{details}</Details>}
      </div>
      {sign && onClose && (
        <IconButton
          small
          icon="close"
          title={t('common.close')}
          className="-my-1.5 -mr-2"
          onClick={onClose}
        />
      )}
    </div>
  );
}
