/** The page zoom of the main window. It is not stored: every start begins at 100 %. */
import { create } from 'zustand';
import { clamp } from '#model/clamp';
import { desktop, isAvailable } from '#page/outside/desktop';

/** The factor that is shown as 100 %. */
const baseFactor = 0.9;
const minPercent = 80;
const maxPercent = 130;
export const zoomStep = 10;

const useZoom = create(() => ({ zoomLevel: baseFactor }));

export function useZoomPercent(): number {
  return useZoom(({ zoomLevel }) => Math.round(percentOf(zoomLevel)));
}

export function readZoom(): void {
  try {
    if (isAvailable('getZoomFactor')) useZoom.setState({ zoomLevel: desktop.getZoomFactor() });
  } catch (error) {
    console.error('Error getting zoom factor:', error);
  }
}

export function handleZoom(percentDelta: number): void {
  applyZoom(steppedZoom(useZoom.getState().zoomLevel, percentDelta));
}

export function resetZoom(): void {
  applyZoom(baseFactor);
}

/** A factor between two steps first snaps to the nearer one. */
export function steppedZoom(factor: number, percentDelta: number): number {
  const current = Math.round(percentOf(factor) / zoomStep) * zoomStep;
  const percent = clamp(current + percentDelta, minPercent, maxPercent);
  return Number(((percent / 100) * baseFactor).toFixed(3));
}

function percentOf(factor: number): number {
  return (factor / baseFactor) * 100;
}

function applyZoom(zoomLevel: number): void {
  useZoom.setState({ zoomLevel });
  if (isAvailable('setZoomFactor')) desktop.setZoomFactor(zoomLevel);
}
