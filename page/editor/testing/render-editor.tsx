import type { ElementType } from 'react';
import { vi } from 'vitest';
import { render } from 'vitest-browser-react';
import type { Guide, GuideStep } from '#model/guide/guide';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { pretendOpen } from '#page/guides/testing/open-guide';
import { closeDialogs } from '#page/hub/dialogs';
import { changeHub, currentHub, initialHub, useHub } from '#page/hub/store';
import { pretendSignIn } from '#page/session/testing/sign-in';
import { ModalHost } from '#page/ui/overlays/ModalHost';
import { closeAllModals } from '#page/ui/overlays/modals';
import { setLanguage } from '#page/ui/text/translation';
import '#page/ui/theme.css';
import { AIImageGenerationModal } from '../ai/AIImageGenerationModal';
import { Editor } from '../Editor';
import { EmbedGuideModal } from '../embed/EmbedGuideModal';
import { MoveStepModal } from '../steps/MoveStepModal';
import { VideoPlayer } from '../videos/VideoPlayer';

const dialogs: Record<string, ElementType> = {
  aiImage: AIImageGenerationModal,
  embedGuide: EmbedGuideModal,
  moveStep: MoveStepModal,
  videoPlayer: VideoPlayer,
};

/** Stands in for the main window's host, which this folder may not import. */
function Dialogs() {
  return useHub((hub) => hub.dialogs).map((entry) => {
    const Dialog = dialogs[entry.name];
    const close = () => closeDialogs((other) => other === entry);
    return Dialog && <Dialog key={entry.id} {...entry.props} onClose={close} />;
  });
}

/** A step whose title is its id. */
export function stepNamed(id: string, changes: Partial<GuideStep> = {}): GuideStep {
  return { id, title: id, description: '', ...changes };
}

export function svgPicture(width = 400, height = 200): Blob {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"/>`;
  return new Blob([svg], { type: 'image/svg+xml' });
}

export function openSteps(): readonly GuideStep[] {
  return currentHub().currentGuide?.steps ?? [];
}

/** Shows a guide in the editor, with the window's dialogs and questions. Its steps default to A, B and C. */
export function renderEditor(changes: Partial<Guide> = {}, ...embedded: readonly Guide[]) {
  // A desktop process that accepts every call and has nothing to return.
  vi.stubGlobal('desktopApi', new Proxy({}, { get: () => async () => null }));
  pretendSignIn('anna');
  setLanguage('en');
  closeAllModals();
  changeHub(initialHub);
  const steps = ['A', 'B', 'C'].map((id) => stepNamed(id));
  pretendOpen(sampleGuide({ steps, ...changes }), ...embedded);
  return render(
    <>
      <Editor />
      <Dialogs />
      <ModalHost />
    </>,
  );
}
