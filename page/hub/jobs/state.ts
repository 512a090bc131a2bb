/** Running jobs and the notifications under the bell. They are two lists: clearing one leaves the other alone. */
import type { Steps } from '#page/ui/Loader';

/** What a click on a notification does. */
export interface NotificationAction {
  /**
   * "open" and "retry" close the panel, and "retry" adds a button. "download" adds a label. "guide" leaves the
   * panel open until the guide opens.
   */
  readonly kind: 'open' | 'guide' | 'retry' | 'download';
  run(): unknown;
}

export interface NotificationContent {
  /** One line, already translated. */
  readonly title: string;
  readonly message?: string;
  /** "success" is for something that was done at once, and has no icon. */
  readonly status?: 'processing' | 'completed' | 'error' | 'success';
  readonly action?: NotificationAction;
  /** Keeps it out of the bell's count, for a result that is shown right away. */
  readonly read?: boolean;
  /** Its action holds a recording that exists nowhere else: clearing it asks first. */
  readonly holdsOnlyCopy?: boolean;
  /** Its action opens an exported video that was not saved yet, and is lost when the program closes. */
  readonly holdsUnsavedVideo?: boolean;
}

export interface AppNotification extends NotificationContent {
  /** A job's entry has the id of the job. */
  readonly id: string;
  /** Only this user sees it. */
  readonly userId: string;
  readonly status: NonNullable<NotificationContent['status']>;
  /** When it was added, in ISO 8601. */
  readonly timestamp: string;
  readonly read: boolean;
}

/** The formats that the export card can name. */
export type ExportCardFormat =
  | 'pdf'
  | 'docx'
  | 'pptx'
  | 'html'
  | 'markdown'
  | 'tutorial'
  | 'veld'
  | 'video'
  | 'videoOriginal'
  | 'gif';

/** A placeholder that the editor shows where the job will insert steps. */
export interface WaitingStep {
  readonly kind: 'step';
  readonly guideId: string;
  /** Undefined puts it before the first step. */
  readonly afterStepId: string | undefined;
  /** Where it stands if that step is deleted. The default is the end. */
  readonly index?: number;
}

/** Where a job shows, besides its entry under the bell. */
export type Display =
  | { readonly kind: 'generation' }
  | { readonly kind: 'export'; readonly format: ExportCardFormat }
  | { readonly kind: 'cloud'; readonly title: string; readonly message: string }
  | WaitingStep
  | { readonly kind: 'message' }
  | { readonly kind: 'bell' };

/** What a job last reported. */
export interface JobReport {
  /** The current stage. On the export card it replaces "Generating PDF...". */
  readonly status?: string;
  readonly progress?: Steps;
  /** On the export card: what the result will lack, while the user can still cancel. */
  readonly warning?: string;
  /** The names of both languages, while the export card shows a translation. */
  readonly languages?: { readonly source: string; readonly target: string };
}

export interface RunningJob extends JobReport {
  readonly id: string;
  readonly userId: string;
  readonly title: string;
  readonly display: Display;
  /** See `JobSpec`. */
  readonly hidesInGuide?: string;
  readonly sparedFrame?: number;
  readonly holdsOnlyCopy: boolean;
  /** Closes its card and, unless it has committed, stops it. */
  cancel(): void;
}

export interface JobsState {
  /** Of all users, oldest first. */
  readonly jobs: readonly RunningJob[];
  /** The job whose card is on screen. */
  readonly frontJobId: string | undefined;
  /** Of all users, newest first. */
  readonly notifications: readonly AppNotification[];
  readonly isNotificationsPanelOpen: boolean;
}

export const initialJobsState: JobsState = {
  jobs: [],
  frontJobId: undefined,
  notifications: [],
  isNotificationsPanelOpen: false,
};
