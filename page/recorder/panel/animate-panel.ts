import { animateByTimer } from '#page/ui/animate-by-timer';

/** Few frames, since each is recorded. */
export const animatePanel = animateByTimer(375);
