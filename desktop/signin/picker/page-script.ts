/** Runs in the picker's window, beside Google's scripts, and sends one result. */
import type { PickerResult } from '#model/account/google';
import { messageOf } from '#model/errors';
import type { ApiLoader, PickerEvent, PickerModule } from './google-picker';

declare const desktopApi: { sendPickerResult(result: PickerResult): void };
/**
 * May be missing at first: Google's script is loaded with `async`, so this one can run before it.
 */
declare const gapi: ApiLoader | undefined;
declare const google: { readonly picker: PickerModule };

const POLL_INTERVAL_MS = 100;

const query = new URLSearchParams(location.search);
/**
 * A missing parameter becomes an empty string, which the check at the end of the script treats as
 * missing.
 */
const accessToken = query.get('accessToken') ?? '';
const developerKey = query.get('developerKey') ?? '';

function showStatus(text: string): void {
  document.getElementById('status')?.replaceChildren(text);
}

function fail(text: string, error: string): void {
  showStatus(text);
  desktopApi.sendPickerResult({ error });
}

function loadPicker(): void {
  // `typeof` is the one test that does not throw for a global that was never declared. Each miss
  // tries again after 100 ms.
  if (typeof gapi === 'undefined') return void setTimeout(loadPicker, POLL_INTERVAL_MS);
  showStatus('Loading Google API client...');
  const error = 'Could not load GAPI picker library.';
  gapi.load('client:picker', {
    callback: showPicker,
    onerror: () => fail(`Error: ${error}`, error),
  });
}

function showPicker(): void {
  showStatus('Loading Picker...');
  try {
    // Read only here, after the loader's callback, because `google.picker` does not exist earlier.
    // If it is incomplete, the `new` below throws and the catch reports it.
    const { DocsView, PickerBuilder, Feature } = google.picker;
    const folders = new DocsView()
      .setIncludeFolders(true)
      .setSelectFolderEnabled(true)
      .setMimeTypes('application/vnd.google-apps.folder');
    new PickerBuilder()
      .addView(folders)
      .enableFeature(Feature.NAV_HIDDEN)
      .disableFeature(Feature.MULTISELECT_ENABLED)
      .setOAuthToken(accessToken)
      .setDeveloperKey(developerKey)
      .setTitle('Selecciona una carpeta')
      .setOrigin(location.origin)
      .setCallback(onPickerEvent)
      .build()
      .setVisible(true);
  } catch (error) {
    const message = messageOf(error);
    fail(`Error building picker: ${message}`, `Failed to build picker: ${message}`);
  }
}

/**
 * Handles every event of the picker, not just the final one. An action such as "loaded" matches no
 * branch and sends nothing, so the window stays open until a choice, a cancellation or an error.
 */
function onPickerEvent({ action, error, docs }: PickerEvent): void {
  const { PICKED, CANCEL } = google.picker.Action;
  const folder = docs?.[0];
  if (error) {
    // An error without a message is sent as JSON, so that the reason is not lost.
    const reason = error.message ?? JSON.stringify(error);
    desktopApi.sendPickerResult({ error: `Google Picker error: ${reason}` });
  } else if (action === PICKED && folder) {
    // Copies the two members that are needed; multiple selection is off, so the first document is
    // the choice.
    desktopApi.sendPickerResult({ id: folder.id, name: folder.name });
  } else if (action === CANCEL) {
    desktopApi.sendPickerResult(null);
  }
}

// The script starts here, once the constants above have their values. Without both parameters
// Google's API is not touched, and the failure is sent at once.
showStatus('Initializing...');
if (accessToken && developerKey) loadPicker();
else fail('Error: Auth information missing.', 'Auth information missing');
