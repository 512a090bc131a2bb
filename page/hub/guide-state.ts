/** The user's guides, and the open one with its edit boxes. The functions of `page/guides` maintain this state. */
import type { Folder, Guide } from '#model/guide/guide';
import type { Author } from '#model/guide/history';
import type { GuideListItem } from '#model/guide/library/list-item';
import type { StepTexts } from '#model/guide/steps/default-texts';
import type { Places } from '#page/richtext/caret-places';
import type { Dictation } from '#page/richtext/dictation/use-dictation';

/** A change that is in the open guide and waits to be written. */
export interface PendingChange {
  /**
   * "silent" is only written, "edit" also sets `modifiedAt`, and "version" adds a history entry too. A "savePoint"
   * is a version if the content has changed, and otherwise writes nothing.
   */
  readonly kind: 'silent' | 'edit' | 'version' | 'savePoint';
  readonly before: Guide;
  readonly after: Guide;
}

/** What the AI has made of the texts of the open guide. */
export interface Rewriting {
  readonly task: 'translation' | 'style';
  readonly before: Guide;
  readonly after: Guide;
  readonly earlier: Rewriting | undefined;
}

export interface GuidesState {
  /** Always without pictures and videos, even for guides that have been opened. */
  readonly guides: readonly GuideListItem[];
  readonly folders: readonly Folder[];
  /** True for a moment after guides were moved to the trash. */
  readonly triggerTrashAnimation: boolean;
  /** A full disk has closed the databases: pictures and videos that came from there before cannot be read. */
  readonly hasClosedMedia: boolean;

  /** The open guide as last written, and all the guides that it embeds, by id. */
  readonly fullyLoadedGuides: ReadonlyMap<string, Guide>;
  readonly currentGuide: Guide | undefined;
  /** The open guide as of its last history entry, or as it was opened. Without it, nothing is saved. */
  readonly initialGuideOnOpen: Guide | undefined;
  /** The open guide as it is on disk. */
  readonly lastWrittenGuide: Guide | undefined;
  /** The last rewriting that can be taken back. */
  readonly guideUndoState: Rewriting | undefined;
  readonly pendingChanges: readonly PendingChange[];
  /** The author of the changes, who may sign out before they are saved. */
  readonly openedBy: Author | undefined;

  /** The step whose edit box is open. */
  readonly editingStepId: string | undefined;
  readonly editStepTitle: string;
  readonly editStepDescription: string;
  /** The texts that the box opened with. */
  readonly editingStepSnapshot: StepTexts | undefined;
  /** Where the caret was in the description as the box opened. Undefined: it was in the title. */
  readonly editingStepCaret: Places | 'end' | undefined;

  readonly isEditingGuideDescription: boolean;
  readonly editGuideDescription: string;
  readonly editingGuideDescriptionSnapshot: string | undefined;

  /** The dictation into the open box, until its words are there. */
  readonly dictation: Dictation | undefined;

  /** The texts in the boxes for the guide's title and tags; undefined while a box is closed. */
  readonly typedTitle: string | undefined;
  readonly typedTags: string | undefined;

  /** In the order of their selection. */
  readonly selectedStepIds: readonly string[];
  /** A step that the editor brings into view. The editor then clears it. */
  readonly scrollToStepId: string | undefined;
  /** The step that offers the ways to get a picture, while it has none. */
  readonly imageOptionsStepId: string | undefined;
}

/** Both edit boxes closed. */
export const closedBoxes = {
  editingStepId: undefined,
  editStepTitle: '',
  editStepDescription: '',
  editingStepSnapshot: undefined,
  editingStepCaret: undefined,
  isEditingGuideDescription: false,
  editGuideDescription: '',
  editingGuideDescriptionSnapshot: undefined,
  dictation: undefined,
} satisfies Partial<GuidesState>;

/** No guide open. */
export const noGuide = {
  ...closedBoxes,
  fullyLoadedGuides: new Map(),
  currentGuide: undefined,
  initialGuideOnOpen: undefined,
  lastWrittenGuide: undefined,
  guideUndoState: undefined,
  pendingChanges: [],
  openedBy: undefined,
  typedTitle: undefined,
  typedTags: undefined,
  selectedStepIds: [],
  scrollToStepId: undefined,
  imageOptionsStepId: undefined,
} satisfies Partial<GuidesState>;

export const initialGuidesState: GuidesState = {
  guides: [],
  folders: [],
  triggerTrashAnimation: false,
  hasClosedMedia: false,
  ...noGuide,
};
