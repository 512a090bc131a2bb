import type { Place, View } from './state';
import { changeHub, currentHub, onHubChange } from './store';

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

/** Subscribes to changes of the view. Returns the unsubscribe function. */
export function onViewChange(callback: (view: View) => void): () => void {
  return onHubChange((hub, before) => {
    if (hub.view !== before.view) callback(hub.view);
  });
}

/** Lets an area empty its selection or search whenever another view than its own shows, a card included. */
export function resetOutsideView(home: Place, reset: () => void): () => void {
  return onViewChange((view) => {
    if (view !== home) reset();
  });
}
