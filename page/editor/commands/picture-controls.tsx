/*
 * Holds the command tables for a step's picture: what a click on it does, which buttons lie in its
 * corner, and how a step without a picture gets one. The commands get the same `StepTarget` and
 * decide by its step and frame what to show. A `youtubeVideoId` changes the most: a click then
 * plays the video instead of opening the picture for editing, and the focus button is gone.
 */
import { openDialog } from '#page/hub/dialogs';
import { Icon } from '#page/ui/Icon';
import { YoutubeIcon } from '#page/ui/pictures';
import { openImageQuestion } from '../ai/image-question';
import { handleEditFrame, handleOpenBlankCanvasForStep } from '../image-editing/edit-frame';
import { handleToggleFocus } from '../image-editing/focus';
import { handleDeleteImage, handlePasteFromClipboard } from '../picture/actions';
import { ScreenshotButton } from '../picture/ScreenshotMenu';
import { UploadButton } from '../picture/UploadButton';
import { openYoutubeVideo } from '../youtube/youtube-step';
import type { Command, Row, StepTarget } from './command';

/** What a click on a picture does: the first command that is shown. Its label is the picture's tooltip. */
export const pictureClicks: readonly Command<StepTarget>[] = [
  {
    label: 'stepGuide.tooltips.editImage',
    // This condition and the next one are exact opposites, so one click command applies to any
    // step. An empty id counts as no video.
    isShown: ({ step }) => !step.youtubeVideoId,
    run: ({ step }) => handleEditFrame(step.id),
  },
  {
    label: 'stepGuide.tooltips.playYoutube',
    isShown: ({ step }) => Boolean(step.youtubeVideoId),
    run: openYoutubeVideo,
  },
];

/** The round buttons in a picture's corner, from left to right. */
export const pictureButtons: readonly Row<StepTarget>[] = [
  {
    // A missing frame counts as not focused, so the button then offers to apply the focus. The
    // icon tests the same value and has to change along with the label.
    label: ({ frame }) =>
      frame?.isFocused ? 'stepGuide.tooltips.removeFocus' : 'stepGuide.tooltips.applyFocus',
    icon: ({ frame }) =>
      frame?.isFocused ? (
        <Icon name="center_focus_weak" className="text-info" />
      ) : (
        <Icon name="center_focus_strong" className="text-success" />
      ),
    // Without a `clickPoint` there is no point to focus on. The two buttons after this one have no
    // condition.
    isShown: ({ step }) => Boolean(step.clickPoint) && !step.youtubeVideoId,
    run: ({ step }) => handleToggleFocus(step.id),
  },
  { label: 'ai.imageQa.tooltip', icon: 'smart_toy', run: openImageQuestion },
  { label: 'stepGuide.tooltips.deleteImage', icon: 'delete', danger: true, run: handleDeleteImage },
];

/** The ways in which a step without a picture gets one. */
export const pictureSources: readonly Row<StepTarget>[] = [
  { Component: UploadButton },
  {
    label: 'youtube.addVideo.action',
    icon: <YoutubeIcon title="" />,
    // The dialog gets the step as it was last rendered, whereas the blank canvas below gets only
    // the id.
    run: ({ guideId, step }) => openDialog('youtubeVideo', { guideId, step }),
  },
  { Component: ScreenshotButton },
  {
    label: 'stepGuide.actions.pasteFromClipboard',
    icon: 'content_paste',
    run: handlePasteFromClipboard,
  },
  {
    label: 'stepGuide.actions.blankCanvas',
    icon: 'edit',
    run: ({ guideId, step }) => handleOpenBlankCanvasForStep(guideId, step.id),
  },
  {
    label: 'stepGuide.actions.generateWithAIImage',
    icon: 'smart_toy',
    run: ({ guideId, step }) => openDialog('aiImage', { guideId, step }),
  },
];
