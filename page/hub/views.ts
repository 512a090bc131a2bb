import type { View } from './state';
import { changeHub, currentHub } from './store';

/**
 * Shows another view, and remembers the place that is left. Who may not use the program sees the sign-in screen,
 * whatever ends late and wants to show something else.
 */
export function setView(view: View): void {
  const { view: left, previousView, isFullyAuthenticated } = currentHub();
  const isPlace = left === 'auth' || left === 'library' || left === 'viewer';
  changeHub({
    view: isFullyAuthenticated ? view : 'auth',
    previousView: isPlace ? left : previousView,
  });
}
