import { ConfirmationModal } from './ConfirmationModal';
import { closeModal, useModal } from './modals';

/** Shows what `showModal`, `showAlert` and `ask` open. Each window renders it once. */
export function ModalHost() {
  const config = useModal();
  return config && <ConfirmationModal config={config} onClose={closeModal} />;
}
