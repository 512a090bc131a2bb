import { useEffect, useEffectEvent, useState } from 'react';

const minimizeMs = 600;

/** The class of a backdrop whose card is flying to the bell. */
export const fadingScrim = 'bg-transparent backdrop-blur-none transition-all duration-700';

/** Calls `onMinimized` once the card has flown to the bell, unless the card closes first. */
export function useMinimize(onMinimized: () => void) {
  const [isMinimizing, setMinimizing] = useState(false);
  const finish = useEffectEvent(onMinimized);
  useEffect(() => {
    if (!isMinimizing) return undefined;
    const timer = setTimeout(() => finish(), minimizeMs);
    return () => clearTimeout(timer);
  }, [isMinimizing]);
  return { isMinimizing, minimize: () => setMinimizing(true) };
}
