import { vi } from 'vitest';
import type { ModalConfig } from '../overlays/ConfirmationModal';
import { closeModal, currentModal } from '../overlays/modals';

/** Waits for a question, presses one of its buttons, and returns it. */
export async function answerModal(button: 'confirm' | 'cancel' | 'dismiss'): Promise<ModalConfig> {
  const config = await vi.waitUntil(currentModal, 10_000);
  if (button === 'confirm') config.onConfirm?.();
  if (button === 'cancel') config.onCancel?.();
  closeModal(config);
  return config;
}
