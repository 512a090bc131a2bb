/*
 * Places the picture within the editing area. Fitting is a resize to the same area with `isFitted`
 * switched on, so both share one calculation; zooming switches it off, and later resizes then keep
 * the scale and only centre the picture again.
 */
import { centredView, fittingScale, zoomView } from '#model/annotation/view';
import type { Size } from '#model/geometry';
import { currentEntry, type EditorState } from './state';

export function fitViewToImage(state: EditorState): EditorState {
  return resizeArea({ ...state, isFitted: true }, state.area);
}

/** Centres the picture in an area of a new size. A zoom that the user chose stays. */
export function resizeArea(state: EditorState, area: Size): EditorState {
  const picture = currentEntry(state)?.baseImage;
  // Until there is a picture and an area with some extent, only the size is noted and the view
  // stays as it is.
  if (!picture || !area.width || !area.height) return { ...state, area };
  const scale = state.isFitted ? fittingScale(picture, area) : state.viewTransform.scale;
  return { ...state, area, viewTransform: centredView(picture, area, scale) };
}

export function zoomBy(state: EditorState, factor: number): EditorState {
  const { viewTransform: view, area } = state;
  return { ...state, viewTransform: zoomView(view, area, view.scale * factor), isFitted: false };
}
