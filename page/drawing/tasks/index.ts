import { fadeBackground, renderBackground } from './background';
import { cutFocusWindow } from './focus';
import { render } from './render';
import { renderEndingSlide, renderFrameBackground, renderIntroSlides } from './slides';
import { encodeFrame, measure, transform } from './transform';

/**
 * What the picture workers can do. For a new task, write a function of one argument in this folder and add it
 * here: `runPictureTask` takes its types from this table. Tasks have no DOM, and do not call the pool themselves.
 */
export const pictureTasks = {
  cutFocusWindow,
  encodeFrame,
  fadeBackground,
  measure,
  render,
  renderBackground,
  renderEndingSlide,
  renderFrameBackground,
  renderIntroSlides,
  transform,
};
