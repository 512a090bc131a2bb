/**
 * The orbs behind the first card and the confetti over the last. Both are `ref` callbacks for a canvas. Without a
 * graphics card the orbs stand still and the confetti falls once.
 */
import type { Size } from '#model/geometry';
import { hasGraphicsCard } from './graphics-card';

/** Returns whether another frame follows. */
type DrawFrame = (context: CanvasRenderingContext2D, frame: number) => boolean;

/** The orbs have no edges, so a small canvas can be stretched over the window. */
const ORBS_CANVAS = { delayMs: 100, scale: 0.25 };
const ORBS_FADE_FRAMES = 90;
const orbs = [
  { rgb: '99 102 241', radius: 380, orbit: 180, speed: 0.004, phase: 0, opacity: 0.45 },
  { rgb: '139 92 246', radius: 320, orbit: 200, speed: 0.003, phase: 0.7 * Math.PI, opacity: 0.38 },
  { rgb: '59 130 246', radius: 300, orbit: 160, speed: 0.005, phase: 1.4 * Math.PI, opacity: 0.35 },
];
const orbGradient = [
  { offset: 0, strength: 1 },
  { offset: 0.4, strength: 0.6 },
  { offset: 0.7, strength: 0.2 },
  { offset: 1, strength: 0 },
];

const CONFETTI_CANVAS = { delayMs: 300, scale: 1 };
const CONFETTI_COUNT = 150;
const GRAVITY = 0.05;
const DRAG = 0.99;
/** How far outside the window a piece starts and ends. */
const OFFSCREEN = 20;
const RESPAWN_SPREAD = 60;
const confettiColors = [
  '#6366f1',
  '#8b5cf6',
  '#a78bfa',
  '#f59e0b',
  '#10b981',
  '#ef4444',
  '#ec4899',
  '#3b82f6',
  '#14b8a6',
  '#f97316',
];

export function launchIntroOrbs(canvas: HTMLCanvasElement): () => void {
  return animate(canvas, ORBS_CANVAS, (size) => (context, frame) => {
    const fade = hasGraphicsCard() ? Math.min(1, frame / ORBS_FADE_FRAMES) : 1;
    for (const { rgb, radius, orbit, speed, phase, opacity } of orbs) {
      const turn = frame * speed;
      const x = size.width / 2 + Math.cos(turn + phase) * orbit + Math.sin(turn * 1.7 + phase) * 40;
      const y =
        size.height / 2 + Math.sin(turn + phase) * orbit + Math.cos(turn * 2.3 + phase) * 30;
      const reach = radius + Math.sin(frame * 0.008 + phase) * 30;
      const gradient = context.createRadialGradient(x, y, 0, x, y, reach);
      for (const { offset, strength } of orbGradient)
        gradient.addColorStop(offset, `rgb(${rgb} / ${opacity * fade * strength})`);
      context.fillStyle = gradient;
      context.fillRect(x - reach, y - reach, reach * 2, reach * 2);
    }
    return hasGraphicsCard();
  });
}

export function launchConfetti(canvas: HTMLCanvasElement): () => void {
  return animate(canvas, CONFETTI_CANVAS, (size) => {
    const pieces = Array.from({ length: CONFETTI_COUNT }, () => ({
      ...toss(size.width, size.height * 0.6),
      width: between(4, 12),
      height: between(2, 8),
      color: confettiColors[Math.floor(between(0, confettiColors.length))] ?? '',
    }));
    const hasFallen = ({ y }: { readonly y: number }) => y > size.height + OFFSCREEN;
    return (context) => {
      for (const piece of pieces) {
        piece.x += piece.speedX;
        piece.speedY += GRAVITY;
        piece.y += piece.speedY;
        piece.speedX *= DRAG;
        piece.degrees += piece.spin;
        if (hasFallen(piece) && hasGraphicsCard())
          Object.assign(piece, toss(size.width, RESPAWN_SPREAD));
        context.translate(piece.x, piece.y);
        context.rotate((piece.degrees * Math.PI) / 180);
        context.fillStyle = piece.color;
        context.fillRect(-piece.width / 2, -piece.height / 2, piece.width, piece.height);
        context.resetTransform();
      }
      return !pieces.every(hasFallen);
    };
  });
}

/** The motion of a piece that starts up to `spread` pixels above the window. */
function toss(windowWidth: number, spread: number) {
  return {
    x: between(0, windowWidth),
    y: -OFFSCREEN - between(0, spread),
    speedX: between(-2, 2),
    speedY: between(2, 5),
    degrees: between(0, 360),
    spin: between(-5, 5),
  };
}

function between(min: number, max: number): number {
  return min + Math.random() * (max - min);
}

/** Draws once per display frame, unless the user prefers reduced motion. Returns the function that stops it. */
function animate(
  canvas: HTMLCanvasElement,
  { delayMs, scale }: { readonly delayMs: number; readonly scale: number },
  prepare: (size: Size) => DrawFrame,
): () => void {
  let request = 0;
  function start() {
    const context = canvas.getContext('2d');
    if (!context || matchMedia('(prefers-reduced-motion: reduce)').matches) return;
    const size = { width: innerWidth, height: innerHeight };
    Object.assign(canvas, { width: size.width * scale, height: size.height * scale });
    context.scale(scale, scale);
    const draw = prepare(size);
    const drawFrame = (frame: number) => {
      context.clearRect(0, 0, size.width, size.height);
      if (draw(context, frame)) request = requestAnimationFrame(() => drawFrame(frame + 1));
    };
    drawFrame(1);
  }
  const timer = setTimeout(start, delayMs);
  return () => {
    clearTimeout(timer);
    cancelAnimationFrame(request);
  };
}
