import { type Markup, markup } from './markup';

const CIRCLE = 'M12 2a10 10 0 1 0 0 20 10 10 0 0 0 0-20z';

/** Outlines on a grid of 24 by 24. */
const paths = {
  warning: 'M12 3 2 20.5h20zM12 10v4.5M12 17.5v.01',
  info: `${CIRCLE}M12 11v6M12 7.5v.01`,
  success: `${CIRCLE}M7.5 12.5l3 3 6-6.5`,
  question: `${CIRCLE}M9 9.5a3 3 0 1 1 4.5 2.6c-1 .6-1.5 1-1.5 2M12 17.5v.01`,
  play: 'M7 4.5v15l12-7.5z',
  pause: 'M7 5h2.5v14H7zM14.5 5H17v14h-2.5z',
  previous: 'M6 6v12M18 6v12l-8.5-6z',
  next: 'M18 6v12M6 6v12l8.5-6z',
  stop: 'M6.5 6.5h11v11h-11z',
  left: 'M15 5l-7 7 7 7',
  right: 'M9 5l7 7-7 7',
  speaker: 'M3 9v6h4l5 4V5L7 9zM16 9a4 4 0 0 1 0 6M19 6a8.5 8.5 0 0 1 0 12',
  moon: 'M20.5 14A8.8 8.8 0 1 1 10 3.5 7.5 7.5 0 0 0 20.5 14z',
  sun: 'M12 8a4 4 0 1 0 0 8 4 4 0 0 0 0-8zM12 2v2M12 20v2M2 12h2M20 12h2M5 5l1.4 1.4M17.6 17.6 19 19M5 19l1.4-1.4M17.6 6.4 19 5',
  check: 'M5 12.5l5 5 9-10.5',
  restart: 'M4 4v5h5M4.5 9A8 8 0 1 1 4 13',
} as const;

export type IconName = keyof typeof paths;

const FILLED: ReadonlySet<IconName> = new Set(['play', 'pause', 'previous', 'next', 'stop']);

/** It carries its own size and colour, since the host of a publication has no style for it. */
export function icon(name: IconName): Markup {
  const fill = FILLED.has(name) ? 'currentColor' : 'none';
  return markup`<svg class="icon icon-${name}" viewBox="0 0 24 24" width="1.2em" height="1.2em" fill="${fill}" stroke="currentColor" stroke-width="2" stroke-linecap="round" stroke-linejoin="round" aria-hidden="true"><path d="${paths[name]}"></path></svg>`;
}
