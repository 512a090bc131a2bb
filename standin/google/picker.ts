/** A small folder picker with the interface of Google's: a button for each folder, and "Cancel". */
import { type Accounts, client } from './accounts';
import { type Drive, FOLDER_TYPE } from './drive';
import { type Answer, ApiError, type Received } from './http';

/**
 * Serves the two scripts of the picker. The page first loads the loader, which defines the
 * picker's classes. Making a built picker visible adds a script element for the second path, with
 * token and key in its query, and that script calls `showFolders` with the folders or an error.
 */
export function routePicker({ url }: Received, accounts: Accounts, drive: Drive) {
  if (url.pathname === '/js/api.js') return script(loader(url.origin));
  if (url.pathname !== '/picker/folders.js') return undefined;
  try {
    // A script element cannot send an authorization header, so the token comes in the query and is
    // put into header form for the usual check.
    accounts.authorize(`Bearer ${url.searchParams.get('token')}`, 'drive');
    if (url.searchParams.get('key') !== client.apiKey)
      throw new ApiError(400, 'The API developer key is invalid.');
    return script(`showFolders(${JSON.stringify(drive.filesOfType(FOLDER_TYPE))})`);
  } catch (error) {
    if (!(error instanceof ApiError)) throw error;
    // A refusal is also sent as a script with status 200, because a browser does not run a script
    // whose request failed. The page's callback then receives it as an "error" action. Other
    // errors are rethrown and reach the service's own handler.
    return script(`showFolders([], ${JSON.stringify({ message: error.message })})`);
  }
}

function script(body: string): Answer {
  return { status: 200, headers: { 'Content-Type': 'text/javascript; charset=utf-8' }, body };
}

function loader(origin: string): string {
  // Only `origin` is filled in here; the rest runs in the browser. The outer braces keep the
  // classes out of the page's global scope, and `window` exposes what the page needs.
  // `showFolders` must be set before the second script is added, since that script calls it on
  // loading.
  return `{
  class DocsView {
    setIncludeFolders(value) { this.includesFolders = value; return this; }
    setSelectFolderEnabled(value) { this.selectsFolders = value; return this; }
    setMimeTypes(value) { this.types = value; return this; }
  }
  class PickerBuilder {
    addView(view) { this.view = view; return this; }
    enableFeature() { return this; }
    disableFeature() { return this; }
    setOAuthToken(token) { this.token = token; return this; }
    setDeveloperKey(key) { this.key = key; return this; }
    setTitle() { return this; }
    setOrigin(origin) { this.origin = origin; return this; }
    setCallback(callback) { this.callback = callback; return this; }
    build() {
      if (this.origin !== location.origin) throw new Error('Incorrect origin value.');
      return { setVisible: () => show(this) };
    }
  }
  const show = ({ view, token, key, callback }) => {
    const addButton = (textContent, event) =>
      document.body.append(Object.assign(document.createElement('button'), { textContent, onclick: () => callback(event) }));
    window.showFolders = (folders, error) => {
      if (error) return callback({ action: 'error', error });
      callback({ action: 'loaded' });
      if (view.includesFolders && view.selectsFolders)
        for (const folder of folders) addButton(folder.name, { action: 'picked', docs: [folder] });
      addButton('Cancel', { action: 'cancel' });
    };
    const src = '${origin}/picker/folders.js?' + new URLSearchParams({ token, key });
    document.head.append(Object.assign(document.createElement('script'), { src }));
  };
  window.gapi = {
    load(modules, { callback, onerror }) {
      if (!modules.split(':').includes('picker')) return onerror();
      const Feature = { NAV_HIDDEN: 'navHidden', MULTISELECT_ENABLED: 'multiselectEnabled' };
      window.google = { picker: { DocsView, PickerBuilder, Feature, Action: { PICKED: 'picked', CANCEL: 'cancel' } } };
      setTimeout(callback);
    },
  };
}`;
}
