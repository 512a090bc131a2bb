/** Opened files, the clipboard, downloads and assets. */
import { event, oneWay, request } from './channel';

/** How a download ended; exports and backups claim success only after "completed". */
export interface DownloadEnd {
  /** The URL that the page gave the download link. */
  readonly address: string;
  /** As the page gave it; with a number if a file in the export folder had to keep the name. */
  readonly fileName: string;
  readonly state: 'completed' | 'cancelled' | 'interrupted';
  /** Where the file was saved; absent unless completed. */
  readonly path?: string;
}

export const fileChannels = {
  onOpenFile: event<[path: string]>('open-file'),
  readFileContent: request<[filePath: string], string | null>('read-file-content'),

  readImageFromClipboard: request<[], string | null>('clipboard:read-image', 'main', 'recorder'),
  writeImageToClipboard: request<[dataURL: string], void>(
    'clipboard:write-image',
    'main',
    'recorder',
  ),

  setAutoOpenDownload: oneWay<[shouldOpen: boolean]>('set-auto-open-download'),
  /** Some systems show the title. */
  selectExportDirectory: request<[title?: string], string | null>('select-export-directory'),
  setDefaultExportDirectory: oneWay<[directory: string | null]>('set-default-export-directory'),
  onDownloadEnded: event<[end: DownloadEnd]>('download-ended', 'main', 'recorder'),

  /** Asks where to save a file. Resolves with null if the user cancels; the page then writes and closes it. */
  openSavedFile: request<
    [defaultName: string],
    { readonly id: string; readonly name: string } | null
  >('saved-file:open'),
  writeToSavedFile: request<[id: string, position: number, bytes: Uint8Array], void>(
    'saved-file:write',
  ),
  /** With its size, the file gets its name; without one it is removed. */
  closeSavedFile: request<[id: string, size: number | undefined], void>('saved-file:close'),

  readAssetAudio: request<[relativePath: string], string | null>(
    'read-asset-audio',
    'main',
    'recorder',
  ),
  getAssetPath: request<[fileName: string], string | null>('get-asset-path', 'main', 'recorder'),
};
