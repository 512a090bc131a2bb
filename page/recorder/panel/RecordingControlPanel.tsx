/*
 * Draws the recording window around one PanelController, which the context hands to the components
 * below. The compact panel, the collapsed tag and the frame editor sit inside an error boundary.
 * The questions, the modal host and the error dialog sit outside it, because the fallback's
 * discard button merely asks, and that question must still be drawn after a failure. Pointer
 * events on the page set the hover state, through which the controller pauses the video and the
 * compact panel reveals its controls.
 */
import { lazy, Suspense, useEffect } from 'react';
import { messageOf } from '#model/errors';
import { Button } from '#page/ui/controls/Button';
import { ErrorBoundary } from '#page/ui/ErrorBoundary';
import { Notice } from '#page/ui/notices';
import { ModalHost } from '#page/ui/overlays/ModalHost';
import { useTranslation } from '#page/ui/text/translation';
import { CameraPicture, useCameraStream } from './CameraPicture';
import { animatePanel } from './animate-panel';
import { CollapsedTag } from './CollapsedTag';
import { PanelContext, usePanel, usePanelState, useRecorderState } from './context';
import type { PanelController } from './controller';
import { PanelFooter } from './PanelFooter';
import { PanelHeader } from './PanelHeader';
import { PreviewArea } from './PreviewArea';
import { ProcessingErrorDialog } from './ProcessingErrorDialog';
import { Questions } from './Questions';

/**
 * The editor's code is loaded when it is first rendered. React's lazy needs a default export, so
 * the named one is mapped to it.
 */
const CapturedFrameEditor = lazy(async () => ({
  default: (await import('./CapturedFrameEditor')).CapturedFrameEditor,
}));

/** The page of the recording window. */
export function RecordingControlPanel({ panel }: { readonly panel: PanelController }) {
  useEffect(() => trackHover(panel), [panel]);
  return (
    <PanelContext value={panel}>
      <ErrorBoundary fallback={(error, retry) => <RenderFailure error={error} onRetry={retry} />}>
        <CompactPanel />
        <CollapsedTag />
        <EditorLayer />
      </ErrorBoundary>
      <Questions />
      <ModalHost />
      <ProcessingErrorDialog />
    </PanelContext>
  );
}

/**
 * Moves arrive in quick succession, but setHovered returns early when the value is unchanged, and
 * ignores them altogether while the editor is open.
 */
function trackHover(panel: PanelController): () => void {
  const listeners = new AbortController();
  const { signal } = listeners;
  const page = document.documentElement;
  // A move, unlike an enter, also fires in a window that has changed its state under the pointer.
  page.addEventListener('pointermove', () => panel.setHovered(true), { signal });
  page.addEventListener('pointerleave', () => panel.setHovered(false), { signal });
  // This fires on hiding and on showing alike. The hover then stays off until the pointer moves
  // again.
  document.addEventListener('visibilitychange', () => panel.setHovered(false), { signal });
  return () => listeners.abort();
}

/** It stays mounted behind the tag, which keeps the camera open. */
function CompactPanel() {
  const { config } = usePanel();
  const camera = useCameraStream(config);
  const isCollapsed = usePanelState((state) => state.isCollapsed);
  const isHovered = usePanelState((state) => state.isWindowHovered);
  const isCameraHidden = usePanelState((state) => state.isCameraHidden);
  const isPaused = useRecorderState((state) => state.isPaused);
  const hasMessage = useRecorderState((state) => state.error !== null);
  // Selecting the length rather than the list means that an edit within a step does not redraw the
  // panel on this account.
  const stepCount = useRecorderState((state) => state.frames.length);
  const isOverCamera = config?.withCamera === true && !isCameraHidden;
  // Over the camera picture the controls fade out unless the pointer is here, the recording is
  // paused or there is an error to read. Without a picture they stay in view. Faded controls take
  // no pointer events, yet a move still reaches the listener on the document element and brings
  // them back, as does keyboard focus through the CSS.
  const areControlsHidden = isOverCamera && !isHovered && !isPaused && !hasMessage;
  return (
    <div
      ref={animatePanel}
      hidden={isCollapsed}
      data-steps={stepCount}
      className="recorder-panel relative h-screen overflow-hidden border bg-surface text-sm"
    >
      {isOverCamera && camera && <CameraPicture stream={camera} />}
      <div
        className={`group relative flex h-full flex-col transition-opacity ${isOverCamera ? 'dark bg-black/60 text-ink backdrop-blur-sm' : ''} ${areControlsHidden ? 'pointer-events-none opacity-0 has-focus-visible:opacity-100' : ''}`}
      >
        <PanelHeader />
        <PreviewArea />
        <PanelFooter />
      </div>
    </div>
  );
}

function EditorLayer() {
  const isPreviewing = usePanelState((state) => state.isPreviewing);
  // Without a fallback, nothing is shown while the editor's code loads.
  return <Suspense>{isPreviewing && <CapturedFrameEditor />}</Suspense>;
}

/** The recording goes on, and can still be finished. */
function RenderFailure({ error, onRetry }: { readonly error: unknown; onRetry(): void }) {
  const { t } = useTranslation();
  const panel = usePanel();
  // A collapsed window would have no room for this message, so it is expanded first. Closing the
  // editor keeps a retry from rendering it again, and resumes the recording unless it was paused
  // before the editor opened. Both calls do nothing when there is nothing to undo.
  useEffect(() => {
    panel.expand();
    panel.closeEditor();
  }, [panel]);
  return (
    <main className="recorder-panel flex h-screen flex-col gap-2 border bg-surface p-2">
      <Notice tone="danger" className="min-h-0 flex-1 overflow-auto">
        {t('app.error.unknown')} {messageOf(error)}
      </Notice>
      <div className="flex flex-wrap gap-2 *:flex-1">
        <Button small onClick={() => panel.askToDiscard()}>
          {t('common.discard')}
        </Button>
        <Button small onClick={onRetry}>
          {t('common.retry')}
        </Button>
        <Button small kind="primary" onClick={() => panel.finish()}>
          {t('recorder.finish')}
        </Button>
      </div>
    </main>
  );
}
