import { CaptureCountdownOverlay } from '#page/ui/overlays/CaptureCountdownOverlay';
import { useCountdown } from './screenshot';

/** Covers the main window during a countdown. Closing it cancels the screenshot. */
export function CaptureCountdown({ onClose }: { onClose(): void }) {
  return <CaptureCountdownOverlay countdown={useCountdown()} onCancel={onClose} />;
}
