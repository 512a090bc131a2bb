/*
 * Creates the one store that the Google and SharePoint handlers share, so their calls on it run in
 * a single order.
 */
import { CustomStore } from './custom-store';
import { registerGoogleHandlers } from './google';
import { registerPickerHandlers } from './picker/window';
import { registerSharePointHandlers } from './sharepoint';

export function registerSignInHandlers(): void {
  const store = new CustomStore({ fileName: 'veldo-user-preferences.json' });
  registerGoogleHandlers(store);
  registerSharePointHandlers(store);
  registerPickerHandlers();
}
