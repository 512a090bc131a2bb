import type { View } from './state';
import { changeHub, currentHub } from './store';

/**
 * Shows another view, and remembers the place that is left. Without an admitted user the sign-in screen
 * shows instead, whatever late work asks for.
 */
export function setView(view: View): void {
  const { view: left, previousView, isFullyAuthenticated } = currentHub();
  const isPlace = left === 'auth' || left === 'library' || left === 'viewer';
  changeHub({
    view: isFullyAuthenticated ? view : 'auth',
    previousView: isPlace ? left : previousView,
  });
}
