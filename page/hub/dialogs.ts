import type { ModalConfig } from '#page/ui/ConfirmationModal';
import { changeHub, currentHub, onHubChange } from './store';

/** Shows a question or a message, in place of one that is on show. */
export function showModal(config: ModalConfig): void {
  changeHub({ modalConfig: config });
}

/** Takes a dialog away, unless another has taken its place. */
export function closeModal(config: ModalConfig): void {
  if (currentHub().modalConfig === config) changeHub({ modalConfig: undefined });
}

/** Confirm and cancel are two answers; a dialog that was closed or replaced got none. */
export type Answer = 'confirmed' | 'cancelled' | 'dismissed';

export function ask(question: Omit<ModalConfig, 'onConfirm' | 'onCancel'>): Promise<Answer> {
  return new Promise((resolve) => {
    const config: ModalConfig = {
      ...question,
      onConfirm: () => resolve('confirmed'),
      onCancel: () => resolve('cancelled'),
    };
    showModal(config);
    const stop = onHubChange(({ modalConfig }) => {
      if (modalConfig === config) return;
      stop();
      resolve('dismissed');
    });
  });
}
