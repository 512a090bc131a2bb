/*
 * Shows a full-window modal layer with the seconds it is given and a cancel button; it runs no
 * timer itself, so the parent passes each new number and unmounts it at the end.
 */
import { useRef } from 'react';
import { Button } from '../controls/Button';
import { layerEvents, useLayer } from './layers';

interface CaptureCountdownOverlayProps {
  /** Seconds until the picture is taken. */
  readonly countdown: number;
  onCancel(): void;
}

/** Covers the window during a screenshot countdown. Its text is not localized. */
export function CaptureCountdownOverlay({ countdown, onCancel }: CaptureCountdownOverlayProps) {
  const overlay = useRef<HTMLDivElement>(null);
  // No `onEscape` is passed, unlike in `Modal`, so the button below is the only thing here that
  // calls `onCancel`.
  useLayer(overlay, { modal: true });
  return (
    <div
      {...layerEvents()}
      ref={overlay}
      role="dialog"
      lang="es"
      aria-label="Preparando para capturar en..."
      popover="manual"
      className="fixed inset-0 grid animate-[fade_0.3s_ease-out] place-content-center justify-items-center gap-6 bg-surface/95 p-6 text-center backdrop-blur-sm"
    >
      <p className="text-2xl text-muted">Preparando para capturar en...</p>
      <p className="text-[8rem]/none font-bold text-primary tabular-nums" role="timer">
        {countdown}
      </p>
      <Button onClick={onCancel}>Cancelar</Button>
    </div>
  );
}
