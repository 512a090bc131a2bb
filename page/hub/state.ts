/** What the whole main window shares: where the user is, and what it has to say. */

/** What the window shows. "loading" and "generating" lie as a card over the view before them. */
export type View = 'loading' | 'auth' | 'library' | 'generating' | 'viewer' | 'error';

/** The views that can be returned to. */
export type Place = Exclude<View, 'loading' | 'generating' | 'error'>;

/** One short message under the header. */
export interface TopMessage {
  readonly message: string;
  /** When it was set: the same words again are a new message. */
  readonly key: number;
  readonly type: 'processing' | 'success' | 'info' | 'error';
  /** Stays until it is replaced or closed. */
  readonly persistent?: boolean;
}

export interface HubState {
  /** Changed by `setView` alone. */
  readonly view: View;
  /** The place that was left last. */
  readonly previousView: Place;
  /** The signed-in user may use the program: all that needs an account waits for it. */
  readonly isFullyAuthenticated: boolean;
  /** The first reading of the library has begun since the user signed in. */
  readonly isDataLoadedForCurrentUser: boolean;
  /** A guide file that the system has opened with the program, until the library shows. */
  readonly queuedFileForImport: string | undefined;
  readonly topNotification: TopMessage | undefined;
}

export const initialHubState: HubState = {
  view: 'loading',
  previousView: 'auth',
  isFullyAuthenticated: false,
  isDataLoadedForCurrentUser: false,
  queuedFileForImport: undefined,
  topNotification: undefined,
};
