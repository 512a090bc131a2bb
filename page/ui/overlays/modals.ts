/**
 * The questions and alerts of a window, which its `ModalHost` shows. Only the latest one is visible; those that it
 * covers come back when it closes.
 */
import { create } from 'zustand';
import { plain } from '../text/message';
import { explainNetworkErrors } from '../text/network-failure';
import { currentTranslation } from '../text/translation';
import type { ModalConfig } from './ConfirmationModal';

const useStack = create<readonly ModalConfig[]>(() => []);

export function showModal(config: ModalConfig): void {
  const isReplaced = ({ key }: ModalConfig) => key !== undefined && key === config.key;
  useStack.setState((stack) => [...stack.filter((other) => !isReplaced(other)), config], true);
}

export function closeModal(config: ModalConfig): void {
  useStack.setState((stack) => stack.filter((other) => other !== config), true);
}

export function closeModalWithKey(key: string): void {
  useStack.setState((stack) => stack.filter((other) => other.key !== key), true);
}

export function closeAllModals(): void {
  useStack.setState([], true);
}

export function currentModal(): ModalConfig | undefined {
  return useStack.getState().at(-1);
}

export function useModal(): ModalConfig | undefined {
  return useStack((stack) => stack.at(-1));
}

/** Takes the place of the native `alert`, after which text fields take no keys on Windows. */
export function showAlert(text: string, type: ModalConfig['type'] = 'error'): void {
  const title = type === 'error' ? currentTranslation().t('app.error.title') : 'VELDO';
  showModal({ key: text, type, title, message: plain(explainNetworkErrors(text)) });
}

/** A question that was closed without a button, or replaced by one with its key, is "dismissed". */
export type Answer = 'confirmed' | 'cancelled' | 'dismissed';

export function ask(question: Omit<ModalConfig, 'onConfirm' | 'onCancel'>): Promise<Answer> {
  return new Promise((resolve) => {
    const config: ModalConfig = {
      ...question,
      onConfirm: () => resolve('confirmed'),
      onCancel: () => resolve('cancelled'),
    };
    showModal(config);
    const unsubscribe = useStack.subscribe((stack) => {
      if (stack.includes(config)) return;
      unsubscribe();
      resolve('dismissed');
    });
  });
}
