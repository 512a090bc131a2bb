/**
 * A label strip is for reading the label under a click. It shows the surroundings of the click twice: without the
 * pointer, as they were before it came, and as they were at the press. The click is in the centre of both views.
 *
 * A strip has a byte of brightness for each pixel, and the first view comes first. It is not compressed: an encoder
 * would keep the click's picture waiting.
 */

/** The size of each view, in logical pixels of the display. */
export const stripSize = { width: 840, height: 60 };
