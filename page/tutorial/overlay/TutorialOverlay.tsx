/*
 * Lays a layer over the window and decides between two cards by whether the target element is
 * found. With a target, the click layer gets a hole at its position, a ring is drawn around it and
 * the card is placed beside it; without one, a centred card appears. Requests to exit mostly set
 * one local flag, which shows a question before the caller's `onExit` runs.
 */
import { type MouseEvent, useLayoutEffect, useRef, useState } from 'react';
import type { Rect } from '#model/geometry';
import { launchConfetti, launchIntroOrbs } from './animations';
import { type CardContent, CentredCard, PointingCard } from './cards';
import { coverPage } from './cover-page';
import { ExitQuestion } from './ExitQuestion';
import { hasGraphicsCard } from './graphics-card';
import { placeCard } from './placement';
import './tutorial.css';
import { useTarget } from './use-target';

/** Between the target and its ring. */
const FRAME_PADDING = 8;

interface TutorialOverlayProps extends CardContent {
  readonly targetId: string | undefined;
  readonly showConfetti: boolean;
}

/** Dims the window around one element, lets clicks reach only that element, and shows a card beside it. */
export function TutorialOverlay({ targetId, showConfetti, ...content }: TutorialOverlayProps) {
  const overlay = useRef<HTMLDivElement>(null);
  // A layout effect runs before the browser paints, and the empty list keeps it to mounting. What
  // `coverPage` returns serves as the cleanup.
  useLayoutEffect(() => (overlay.current ? coverPage(overlay.current) : undefined), []);
  const target = useTarget(targetId);
  const [showExitConfirm, setShowExitConfirm] = useState(false);
  const askToExit = () => setShowExitConfirm(true);
  // The step's name is not known here; the introduction is told by having no target but a step to
  // go on to. The last card has no `onNext` and so gets the plain look.
  const isIntro = !target && content.onNext !== undefined;
  // Applies only without a target. With one, the click layer carries no background class.
  const backdrop = isIntro ? 'bg-black/30' : 'bg-black/40';
  // The cards are keyed by `targetId`, so a new target mounts a fresh card. On the pointing card
  // `onExit` follows the spread and replaces the direct exit with the question.
  return (
    <div
      ref={overlay}
      popover="manual"
      data-above-layers
      data-brief-motion={!hasGraphicsCard() || undefined}
      className="tutorial"
    >
      <div
        role="none"
        className={`pointer-events-auto absolute inset-0 ${target ? '' : backdrop}`}
        style={{ clipPath: target && allBut(target.rect) }}
        onMouseDown={keepFocus}
        onClick={askToExit}
      />
      {isIntro && (
        <>
          <div className="tutorial-glow" />
          <canvas ref={launchIntroOrbs} className="absolute inset-0 size-full" />
        </>
      )}
      {showConfetti && <canvas ref={launchConfetti} className="absolute inset-0" />}
      {target && <Frame rect={target.rect} pulseKey={targetId} />}
      {target ? (
        <PointingCard
          key={targetId}
          {...content}
          placement={placeCard(target.rect, target.viewport)}
          onExit={askToExit}
        />
      ) : (
        <CentredCard
          key={targetId}
          {...content}
          isIntro={isIntro}
          isDelayed={targetId !== undefined}
          onAskToExit={askToExit}
        />
      )}
      {showExitConfirm && (
        <ExitQuestion onStay={() => setShowExitConfirm(false)} onExit={content.onExit} />
      )}
    </div>
  );
}

interface FrameProps {
  readonly rect: Rect;
  /** The pulse starts again when this changes. */
  readonly pulseKey: string | undefined;
}

/**
 * The padding is added on both sides: a target at 100, 50 of 200 by 40 gets a box at 92, 42 of 216
 * by 56.
 */
function Frame({ rect: { x, y, width, height }, pulseKey }: FrameProps) {
  const box = {
    left: x - FRAME_PADDING,
    top: y - FRAME_PADDING,
    width: width + 2 * FRAME_PADDING,
    height: height + 2 * FRAME_PADDING,
  };
  // The key sits on the inner element, so a new target restarts the pulse while the frame element
  // itself stays mounted.
  return (
    <div className="tutorial-frame" style={box}>
      <div key={pulseKey} className="tutorial-pulse" />
    </div>
  );
}

/** A clip path with a hole. Clicks pass through what is clipped away. */
function allBut({ x, y, width, height }: Rect): string {
  // Edges in window pixels: x 10, y 20, width 100 and height 30 give 10px, 20px, 110px and 50px.
  const [left, top, right, bottom] = [x, y, x + width, y + height].map((edge) => `${edge}px`);
  const hole = `${left} ${top}, ${right} ${top}, ${right} ${bottom}, ${left} ${bottom}, ${left} ${top}`;
  // Under `evenodd` a point inside both outlines is crossed twice and counts as outside, which
  // makes the hole. Both outlines return to their first corner, so the line joining them is traced
  // there and back and encloses nothing.
  return `polygon(evenodd, 0 0, 100% 0, 100% 100%, 0 100%, 0 0, ${hole})`;
}

/**
 * Cancelling the mouse press stops the browser from moving focus to the backdrop. The click event
 * still follows, so `askToExit` runs.
 */
function keepFocus(event: MouseEvent): void {
  event.preventDefault();
}
