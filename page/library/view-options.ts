/** How the library looks on this machine. View mode, order and sidebar follow the user instead, in their settings. */
import { create } from 'zustand';
import { preference } from '#page/outside/preference';

const preferences = {
  showThumbnails: preference('veldo_show_thumbnails', false),
  showDescription: preference('veldo_show_description', true),
  showTags: preference('veldo_show_tags', true),
  showDetails: preference('veldo_show_details', true),
  isHeaderSticky: preference('library_header_sticky', true),
};

/**
 * Taken from the keys above, so an option added there must also get its first value in the store
 * below, or the types fail.
 */
type ViewOption = keyof typeof preferences;

export const useViewOptions = create<Readonly<Record<ViewOption, boolean>>>(() => ({
  showThumbnails: preferences.showThumbnails.get(),
  showDescription: preferences.showDescription.get(),
  showTags: preferences.showTags.get(),
  showDetails: preferences.showDetails.get(),
  isHeaderSticky: preferences.isHeaderSticky.get(),
}));

/**
 * Saves the value and then updates the store: the preference is read only once, when the store is
 * created, so mounted components learn of the change from `setState`, which leaves the other
 * options alone.
 */
export function toggleViewOption(option: ViewOption): void {
  const value = !useViewOptions.getState()[option];
  preferences[option].set(value);
  useViewOptions.setState({ [option]: value });
}
