import type { View } from './state';
import { changeHub, currentHub } from './store';

/** Shows another view, and remembers the place that is left. */
export function setView(view: View): void {
  const { view: left, previousView } = currentHub();
  const isPlace = left === 'auth' || left === 'library' || left === 'viewer';
  changeHub({ view, previousView: isPlace ? left : previousView });
}
