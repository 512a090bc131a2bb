import type { ComponentType } from 'react';
import { StyleMenu, TranslateMenu } from '../ai/rewrite-menus';
import { DriveMenu, ImportCloudGuideButton } from '../drive/controls';
import { ExportControl } from '../export/ExportControl';
import { PublishControl } from '../export/PublishControl';
import { PlayButton } from '../read-aloud/ReadAloud';
import { AddStepsMenu, BulkActionsMenu, GuideMenu } from '../toolbar/menus';
import { ReadOnlyNotice } from '../toolbar/ReadOnlyNotice';

export interface ToolbarControl {
  /** It reads what it needs from the stores, and renders nothing when it does not apply. */
  readonly Component: ComponentType;
  readonly shownIn: 'editor' | 'preview' | 'both';
}

/** The toolbar's left group, for the steps and their texts. */
export const toolbarStart: readonly ToolbarControl[] = [
  { Component: AddStepsMenu, shownIn: 'editor' },
  { Component: TranslateMenu, shownIn: 'editor' },
  { Component: StyleMenu, shownIn: 'editor' },
  { Component: PlayButton, shownIn: 'both' },
  { Component: ReadOnlyNotice, shownIn: 'preview' },
  // Last, where it comes and goes without moving the others.
  { Component: BulkActionsMenu, shownIn: 'editor' },
];

/** The right group, for the guide as a whole. The guide menu stays last, before the pin. */
export const toolbarEnd: readonly ToolbarControl[] = [
  { Component: DriveMenu, shownIn: 'editor' },
  { Component: ImportCloudGuideButton, shownIn: 'preview' },
  { Component: PublishControl, shownIn: 'editor' },
  { Component: ExportControl, shownIn: 'both' },
  { Component: GuideMenu, shownIn: 'editor' },
];
