/** The user's guides, and the open one with its edit boxes. */
import type { StepTexts } from '#model/guide/default-texts';
import type { Folder, Guide } from '#model/guide/guide';
import type { Author } from '#model/guide/history';
import type { GuideListItem } from '#model/guide/list-item';

export interface GuidesState {
  /** Always without pictures and videos, also of guides that have been opened. */
  readonly guides: readonly GuideListItem[];
  readonly folders: readonly Folder[];

  /** The guide opened last and all that it embeds, by id. */
  readonly fullyLoadedGuides: ReadonlyMap<string, Guide>;
  readonly currentGuide: Guide | undefined;
  /** The open guide as it was when its history last grew, or when it was opened. */
  readonly initialGuideOnOpen: Guide | undefined;
  /** The open guide as it lies on disk. */
  readonly lastWrittenGuide: Guide | undefined;
  /** Whose changes these are, also when that person has signed out before they are saved. */
  readonly openedBy: Author | undefined;

  /** The step whose edit box is open. */
  readonly editingStepId: string | undefined;
  readonly editStepTitle: string;
  readonly editStepDescription: string;
  /** What the box began with. */
  readonly editingStepSnapshot: StepTexts | undefined;

  readonly isEditingGuideDescription: boolean;
  readonly editGuideDescription: string;
  readonly editingGuideDescriptionSnapshot: string | undefined;

  /** What stands in the field for new tags, and is none yet. */
  readonly typedTag: string;
}

/** Both edit boxes closed. */
export const closedBoxes = {
  editingStepId: undefined,
  editStepTitle: '',
  editStepDescription: '',
  editingStepSnapshot: undefined,
  isEditingGuideDescription: false,
  editGuideDescription: '',
  editingGuideDescriptionSnapshot: undefined,
} satisfies Partial<GuidesState>;

/** No guide open. */
export const noGuide = {
  ...closedBoxes,
  fullyLoadedGuides: new Map(),
  currentGuide: undefined,
  initialGuideOnOpen: undefined,
  lastWrittenGuide: undefined,
  openedBy: undefined,
  typedTag: '',
} satisfies Partial<GuidesState>;

export const initialGuidesState: GuidesState = { guides: [], folders: [], ...noGuide };
