const PIECE_COUNT = 60;
const LIFETIME_MS = 5000;
const COLORS = ['#4ade80', '#60a5fa', '#f472b6', '#facc15', '#a78bfa', '#fb923c', '#34d399'];

export function dropConfetti(): void {
  const pieces = Array.from({ length: PIECE_COUNT }, createPiece);
  document.body.append(...pieces);
  setTimeout(() => {
    for (const piece of pieces) piece.remove();
  }, LIFETIME_MS);
}

function createPiece(): HTMLElement {
  const piece = document.createElement('div');
  piece.className = 'confetti';
  Object.assign(piece.style, {
    left: `${between(0, 100)}%`,
    width: `${between(6, 14)}px`,
    height: `${between(6, 14)}px`,
    background: COLORS[Math.floor(between(0, COLORS.length))],
    borderRadius: Math.random() < 0.5 ? '50%' : '2px',
    animationDelay: `${between(0, 1.5)}s`,
    animationDuration: `${between(2, 4)}s`,
  });
  return piece;
}

function between(min: number, max: number): number {
  return min + Math.random() * (max - min);
}
