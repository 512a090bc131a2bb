/** The members of Google's API loader and picker that the picker page uses. */

export interface ApiLoader {
  /**
   * `modules` is a list separated by colons, such as "client:picker". The outcome arrives through
   * one of the two handlers, not as a return value.
   */
  load(modules: string, handlers: { callback(): void; onerror(): void }): void;
}

export interface PickerEvent {
  /**
   * Every member is optional, so a reader must check for `error` and for an empty `docs` before it
   * relies on a folder.
   */
  readonly action?: string;
  readonly error?: { readonly message?: string };
  readonly docs?: readonly { readonly id: string; readonly name: string }[];
}

interface DocsView {
  setIncludeFolders(isIncluded: boolean): this;
  setSelectFolderEnabled(isEnabled: boolean): this;
  setMimeTypes(types: string): this;
}

interface PickerBuilder {
  /**
   * The setters return the builder itself, which is what allows one chain up to `build`.
   */
  addView(view: DocsView): this;
  enableFeature(feature: string): this;
  disableFeature(feature: string): this;
  setOAuthToken(token: string): this;
  setDeveloperKey(key: string): this;
  setTitle(title: string): this;
  setOrigin(origin: string): this;
  setCallback(callback: (event: PickerEvent) => void): this;
  build(): { setVisible(isVisible: boolean): void };
}

export interface PickerModule {
  readonly DocsView: new () => DocsView;
  readonly PickerBuilder: new () => PickerBuilder;
  readonly Feature: { readonly NAV_HIDDEN: string; readonly MULTISELECT_ENABLED: string };
  /**
   * Compare an event's `action` with these values, which exist only once the module is loaded.
   */
  readonly Action: { readonly PICKED: string; readonly CANCEL: string };
}
