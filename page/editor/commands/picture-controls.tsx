import { handleDeleteImage, handlePasteFromClipboard } from '../picture/actions';
import { UploadButton } from '../picture/UploadButton';
import type { Command, Row, StepTarget } from './command';

/** What a click on a picture does: the first command that is shown. Its label is the picture's tooltip. */
export const pictureClicks: readonly Command<StepTarget>[] = [];

/** The round buttons in a picture's corner, from left to right. */
export const pictureButtons: readonly Row<StepTarget>[] = [
  { label: 'stepGuide.tooltips.deleteImage', icon: 'delete', danger: true, run: handleDeleteImage },
];

/** The ways in which a step without a picture gets one. */
export const pictureSources: readonly Row<StepTarget>[] = [
  { Component: UploadButton },
  {
    label: 'stepGuide.actions.pasteFromClipboard',
    icon: 'content_paste',
    run: handlePasteFromClipboard,
  },
];
