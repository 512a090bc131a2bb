/*
 * Connects the folder form to the operation that creates a folder, and closes it only when that
 * reports success.
 */
import { handleCreateFolder } from '#page/guides/operations/folders';
import { CreateFolderModal } from '#page/ui/overlays/CreateFolderModal';

export function CreateFolderDialog({ onClose }: { onClose(): void }) {
  async function create(name: string, color: string | undefined) {
    if (await handleCreateFolder(name, color)) onClose();
  }
  return <CreateFolderModal onClose={onClose} onCreate={create} />;
}
