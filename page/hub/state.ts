/** What the whole main window shares: the view, messages and open dialogs. */
import type { ErrorRecord } from '#page/ui/Loader';

/** What the window shows. "loading" and "generating" are cards over the previous view. */
export type View = 'loading' | 'auth' | 'library' | 'generating' | 'viewer' | 'error';

/** The views that can be returned to. */
export type Place = Exclude<View, 'loading' | 'generating' | 'error'>;

/** One short message under the header. */
export interface TopMessage {
  readonly message: string;
  /** When it was set: the same text again is a new message. */
  readonly key: number;
  readonly type: 'processing' | 'success' | 'info' | 'error';
  /** Stays until it is replaced or closed. */
  readonly persistent?: boolean;
}

/** An error under the header. It stays until the user closes it. */
export interface TopError {
  /** A later error with the same key replaces this one. */
  readonly key: string;
  readonly message: string;
}

/** The ways out of a failure that the error view offers, besides the way back to the library. */
export interface Recovery {
  /** What failed. The view closes when the user gives it up elsewhere. */
  readonly source?: object;
  onRetry?(): void;
  /** Makes the guide without AI. */
  onCreateGuideNoVideo?(): void;
  onDownloadVideo?(): void;
}

export interface OpenDialog {
  /** Differs for each opening, so that a dialog that is opened again starts afresh. */
  readonly id: number;
  readonly name: string;
  readonly props: object;
  /** The guide that was open at the time. */
  readonly guideId: string | undefined;
  readonly onClosed?: () => void;
}

/** Which guides the library shows. The id is that of a folder, or the text of a tag. */
export type LibraryFilter =
  | { readonly type: 'folder' | 'tag'; readonly id: string }
  | {
      readonly type:
        'all' | 'favorites' | 'published_kb' | 'uploaded_cloud' | 'no_folder' | 'trash' | 'cloud';
      readonly id: null;
    };

export const allGuidesFilter: LibraryFilter = { type: 'all', id: null };

export interface HubState {
  /** Only `setView` changes it. */
  readonly view: View;
  /** The place that was left last. */
  readonly previousView: Place;
  /** The signed-in user may use the program. Everything that needs an account waits for it. */
  readonly isFullyAuthenticated: boolean;
  /** The first load of the library has started since the user signed in. */
  readonly isDataLoadedForCurrentUser: boolean;
  /** A guide file that the OS opened with the program, until the library shows. */
  readonly queuedFileForImport: string | undefined;
  /** From the moment that file leaves the queue until its guide shows, or its import has failed. */
  readonly isImportingOpenedFile: boolean;
  /** The language of new guides: a value of `languageOptions`. */
  readonly selectedLanguage: string;
  readonly libraryActiveFilter: LibraryFilter;
  /** False while the header has slid away in the editor, which then shows a back button of its own. */
  readonly isHeaderVisible: boolean;
  readonly topNotification: TopMessage | undefined;
  /** Oldest first. */
  readonly topErrors: readonly TopError[];
  /** What the error view shows. */
  readonly error: (ErrorRecord & { readonly recovery?: Recovery }) | undefined;
  /** In the order of their opening. */
  readonly dialogs: readonly OpenDialog[];
}

export const initialHubState: HubState = {
  view: 'loading',
  previousView: 'auth',
  isFullyAuthenticated: false,
  isDataLoadedForCurrentUser: false,
  queuedFileForImport: undefined,
  isImportingOpenedFile: false,
  selectedLanguage: 'es-ES',
  libraryActiveFilter: allGuidesFilter,
  isHeaderVisible: true,
  topNotification: undefined,
  topErrors: [],
  error: undefined,
  dialogs: [],
};
