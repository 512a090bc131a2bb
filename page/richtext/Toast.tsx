import { useEffect, useEffectEvent, useRef } from 'react';

const VISIBLE_MS = 3000;
const FADE_MS = 300;

interface ToastProps {
  readonly message: string;
  onDone(): void;
}

/** A short notice that fades by itself. Change its `key` to restart the time. */
export function Toast({ message, onDone }: ToastProps) {
  const element = useRef<HTMLParagraphElement>(null);
  const finish = useEffectEvent(onDone);
  useEffect(() => {
    const timing = { delay: VISIBLE_MS, duration: FADE_MS, fill: 'forwards' } as const;
    const fade = element.current?.animate({ opacity: 0 }, timing);
    fade?.addEventListener('finish', () => finish());
    return () => fade?.cancel();
  }, []);
  return (
    <div className="pointer-events-none sticky bottom-0">
      <p
        ref={element}
        role="status"
        className="tooltip absolute inset-x-0 bottom-3 mx-auto max-w-11/12 text-sm"
      >
        {message}
      </p>
    </div>
  );
}
