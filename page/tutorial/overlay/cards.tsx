/** The tutorial's card: beside its target, or in the middle of the window. */
import type { ReactNode } from 'react';
import logoUrl from '#assets/veldo-logo.svg';
import { Button, IconButton } from '#page/ui/controls/Button';
import { useTranslation } from '#page/ui/text/translation';
import { CARD_WIDTH, type Placement } from './placement';

interface Action {
  readonly label: string;
  readonly icon?: ReactNode;
  onClick(): void;
}

/** All texts are already translated. */
export interface CardContent {
  /**
   * Drawn on the introduction and on a card with `featureItems`. It also names a centred card for
   * screen readers, with the message as fallback, and decides whether the main button takes focus.
   */
  readonly title?: string;
  readonly message: string;
  /** Without it, the main button of a centred card exits. */
  readonly onNext?: () => void;
  /**
   * On a pointing card the overlay passes a function that asks first. On a centred card this exits
   * at once, and the question has its own callback, `onAskToExit`.
   */
  readonly onExit: () => void;
  /**
   * Read by the centred card only, like `exitText`; both fall back to a general translated text.
   */
  readonly primaryActionText?: string;
  readonly exitText?: string;
  /** Takes the place of the exit button. */
  readonly secondaryAction?: Action;
  /**
   * Its presence widens the centred card from 420 to 540 pixels and adds the header with the logo.
   */
  readonly featureItems?: readonly Action[];
  readonly isMuted?: boolean;
  /** Without it there is no mute button. */
  readonly onToggleMute?: () => void;
}

/**
 * Position, side and arrow come ready from `placement`; nothing is measured here. `arrowOffset` is
 * a percentage of the card's width, so 50 puts the arrow's left edge at the middle.
 */
export function PointingCard({
  placement,
  ...content
}: CardContent & { readonly placement: Placement }) {
  const { t } = useTranslation();
  const { side, left, top, arrowOffset } = placement;
  // The inner element clips the coloured bar to the rounded corners. Arrow and mute button stay
  // outside it, or the arrow would be cut off where it leaves the card.
  return (
    <section
      aria-label={content.message}
      data-side={side}
      className="tutorial-card"
      style={{ left, top, width: CARD_WIDTH }}
    >
      <span className="tutorial-arrow" style={{ left: `${arrowOffset}%` }} />
      <div className="overflow-hidden rounded-[inherit]">
        <div className="tutorial-bar" />
        <div className="grid gap-4 p-4">
          <p role="status" className={content.onToggleMute && 'pr-6'}>
            {content.message}
          </p>
          <div className="flex justify-between gap-2">
            <Button small kind="quiet" className="-ml-3 text-muted" onClick={content.onExit}>
              {t('tutorial.exit')}
            </Button>
            {content.onNext && (
              <Button small kind="primary" onClick={content.onNext}>
                {t('tutorial.next')}
              </Button>
            )}
          </div>
        </div>
      </div>
      <MuteButton {...content} />
    </section>
  );
}

interface CentredCardProps extends CardContent {
  readonly isIntro: boolean;
  /** The card stands in for a missing target, which may be about to appear. */
  readonly isDelayed: boolean;
  onAskToExit(): void;
}

/**
 * Serves the introduction, the last card and a step whose target is not on screen. The exit button
 * leaves the introduction at once but asks on other cards, and `secondaryAction` replaces it. The
 * main button goes on, or exits without asking if there is no `onNext`.
 */
export function CentredCard({ isIntro, isDelayed, onAskToExit, ...content }: CentredCardProps) {
  const { t } = useTranslation();
  const { title, message, featureItems, secondaryAction, onNext, onExit } = content;
  // Built once and placed in whichever header is rendered: the gradient one of the introduction or
  // the one above the features.
  const heading = title && <h2 className="text-xl font-semibold">{title}</h2>;
  return (
    <section
      aria-label={title ?? message}
      data-delayed={isDelayed || undefined}
      className={`tutorial-card tutorial-centred ${featureItems ? 'w-[540px]' : 'w-[420px]'}`}
    >
      {isIntro ? (
        <header className="tutorial-gradient grid justify-items-center gap-3 p-6 text-white">
          <LogoTile className="tutorial-hop size-14 bg-white/20" />
          {heading}
        </header>
      ) : (
        <div className="tutorial-bar" />
      )}
      <div className="grid gap-4 p-6">
        {featureItems && (
          <header className="grid justify-items-center gap-3">
            <LogoTile className="tutorial-gradient tutorial-spin size-12" />
            {heading}
          </header>
        )}
        <p role="status" className={title ? 'text-center text-muted' : 'pr-4'}>
          {message}
        </p>
        {featureItems && <FeatureGrid items={featureItems} />}
        <div
          className={`flex flex-wrap gap-3 pt-2 ${secondaryAction ? 'justify-center' : 'justify-between'}`}
        >
          {secondaryAction ? (
            <Button onClick={secondaryAction.onClick}>{secondaryAction.label}</Button>
          ) : (
            <Button kind="quiet" className="text-muted" onClick={isIntro ? onExit : onAskToExit}>
              {content.exitText ?? t('tutorial.closeTutorial')}
            </Button>
          )}
          <Button ref={title ? focusOnMount : undefined} kind="primary" onClick={onNext ?? onExit}>
            {content.primaryActionText ?? t('tutorial.finish')}
          </Button>
        </div>
      </div>
      <MuteButton {...content} isOnGradient={isIntro} />
    </section>
  );
}

/**
 * The label is the React key, so two items with the same translated text would clash.
 */
function FeatureGrid({ items }: { readonly items: readonly Action[] }) {
  return (
    <div className="grid grid-cols-2 gap-2">
      {items.map(({ label, icon, onClick }) => (
        <button
          key={label}
          type="button"
          className="menu-item min-h-14 rounded-md border"
          onClick={onClick}
        >
          {icon}
          {label}
        </button>
      ))}
    </div>
  );
}

/**
 * Shared by both cards and positioned against the card's corner, which is why the message leaves
 * room on its right.
 */
function MuteButton({
  isMuted,
  onToggleMute,
  isOnGradient,
}: CardContent & { readonly isOnGradient?: boolean }) {
  if (!onToggleMute) return null;
  // An undefined `isMuted` counts as sound on. The colour applies off the gradient; on it the icon
  // is white.
  const color = isMuted ? 'text-danger' : 'text-primary';
  return (
    <IconButton
      small
      icon={isMuted ? 'volume_off' : 'volume_up'}
      title={isMuted ? 'Activar sonido' : 'Silenciar'}
      className={`absolute top-3 right-2 ${isOnGradient ? 'text-white' : `size-6 min-h-0 ${color}`}`}
      onClick={onToggleMute}
    />
  );
}

/**
 * The white box shows only where the logo used as its mask is opaque. The mask is scaled to the
 * full height and aligned left, so a box 25 pixels wide cuts off the rest of the logo.
 */
function LogoTile({ className }: { readonly className: string }) {
  return (
    <span className={`grid place-items-center rounded-lg ${className}`}>
      {/* The mark is the left end of the logo. */}
      <span
        className="h-7 w-[25px] bg-white"
        style={{ mask: `url("${logoUrl}") left / auto 100% no-repeat` }}
      />
    </span>
  );
}

/**
 * Defined outside the components so that its identity stays the same between renders. React then
 * calls it when the button mounts, and with null when it goes. An inline function would run after
 * every render and pull focus back to the button.
 */
function focusOnMount(button: HTMLElement | null): void {
  button?.focus();
}
