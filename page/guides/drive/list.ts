/** The guide files of the chosen Drive folder. */
import { messageOf } from '#model/errors';
import type { GuideDetails } from '#model/guide/guide';
import {
  type DriveFileEntry,
  driveFileNameOf,
  withoutDriveLink,
} from '#model/guide/library/drive-file';
import { isCurrentUser } from '#page/hub/jobs/display';
import { addNotification } from '#page/hub/jobs/notifications';
import { setError } from '#page/hub/messages';
import { currentHub, onHubChange } from '#page/hub/store';
import {
  deleteFileFromDrive,
  isFileNotFound,
  listGuidesFromDrive,
} from '#page/outside/drive/files';
import {
  activeDriveFolder,
  getGoogleAccessToken,
  useDriveAccount,
} from '#page/session/drive-account';
import { currentSession, onSessionChange } from '#page/session/session';
import { createUserStore } from '#page/session/user-store';
import { changeGuide } from '../open-guide';
import { confirmDeletion } from './questions';

interface DriveList {
  readonly driveFiles: readonly DriveFileEntry[];
  /** Whether the folder could not be listed, so that nothing is known of its files. */
  readonly hasFailed: boolean;
  /** Identifies the listing whose answer is still wanted, until it arrives. */
  readonly request: object | undefined;
}

const noFiles: DriveList = { driveFiles: [], hasFailed: false, request: undefined };
const useList = createUserStore(noFiles);

export function useDriveFiles(): readonly DriveFileEntry[] {
  return useList((list) => list.driveFiles);
}

export function useHasDriveListFailed(): boolean {
  return useList((list) => list.hasFailed);
}

/** Whether nothing can be said about the folder yet. */
export function useIsFirstDriveListing(): boolean {
  return useList((list) => !list.driveFiles.length && list.request !== undefined);
}

/** The file that a guide is linked to. Undefined without a link, or if the folder no longer has that file. */
export function linkedDriveFile({
  id,
  title,
  driveFileId,
}: GuideDetails): DriveFileEntry | undefined {
  const { driveFiles, hasFailed, request } = useList.getState();
  const listed = driveFiles.find((file) => file.id === driveFileId);
  if (listed || !driveFileId || !(hasFailed || request)) return listed;
  return { id: driveFileId, name: driveFileNameOf(id), appProperties: { guideTitle: title } };
}

/**
 * Lists the folder whenever another one is in force or the library shows it, since other computers use it too.
 * Empties the list without a folder.
 */
export function watchDriveFolder(): void {
  let listedId: string | undefined;
  const sync = () => {
    const id = currentHub().isFullyAuthenticated ? activeDriveFolder()?.id : undefined;
    if (id === listedId) return;
    listedId = id;
    useList.setState(noFiles);
    if (id) void fetchDriveFiles();
  };
  useDriveAccount.subscribe(sync);
  onSessionChange(sync);
  onHubChange(sync);
  onHubChange((hub, before) => {
    const isShown = hub.view === 'library' && hub.libraryActiveFilter.type === 'cloud';
    const wasOpened =
      hub.view !== before.view || hub.libraryActiveFilter !== before.libraryActiveFilter;
    if (isShown && wasOpened) void fetchDriveFiles();
  });
}

/** Never rejects. */
export async function fetchDriveFiles(): Promise<void> {
  const folder = activeDriveFolder();
  const userId = currentSession().user?.uid;
  if (!folder) return;
  const request = {};
  useList.setState({ request });
  const show = (driveFiles: readonly DriveFileEntry[], hasFailed = false) => {
    if (useList.getState().request === request)
      useList.setState({ driveFiles, hasFailed, request: undefined });
  };
  try {
    show(await listGuidesFromDrive(getGoogleAccessToken, folder.id));
  } catch (cause) {
    show([], true);
    const title = 'Failed to load guides from Drive';
    addNotification({ status: 'error', title, message: messageOf(cause) }, userId);
  }
}

/** Deletes the guide's file, but not its video, and unlinks the local guide. */
export async function handleDeleteDriveFile(fileId: string, displayName: string): Promise<void> {
  const userId = currentSession().user?.uid;
  if (!(await confirmDeletion(displayName))) return;
  try {
    await deleteFileFromDrive(getGoogleAccessToken, fileId);
  } catch (cause) {
    // Somebody else may have deleted it since the folder was listed.
    if (!isFileNotFound(cause)) {
      const title = `Failed to delete: ${displayName}`;
      addNotification({ status: 'error', title, message: messageOf(cause) }, userId);
      if (userId && isCurrentUser(userId)) setError(title, cause);
      return;
    }
  }
  await Promise.all([fetchDriveFiles(), unlinkGuides(fileId)]);
}

async function unlinkGuides(fileId: string): Promise<void> {
  try {
    const linked = currentHub().guides.filter((guide) => guide.driveFileId === fileId);
    for (const { id } of linked) await changeGuide(id, withoutDriveLink);
  } catch (error) {
    console.error('A guide is still linked to a deleted Drive file:', error);
  }
}
