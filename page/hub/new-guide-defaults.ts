/** What new guides take from the window: the selected language, and the folder that the library shows. */
import { defaultGuideLanguage } from '#model/guide/languages';
import { onSignOut } from '#page/session/user-store';
import { currentTranslation, onLanguageChange } from '#page/ui/text/translation';
import { allGuidesFilter, type LibraryFilter } from './state';
import { changeHub, currentHub } from './store';

export function setSelectedLanguage(selectedLanguage: string): void {
  changeHub({ selectedLanguage });
}

export function setLibraryActiveFilter(libraryActiveFilter: LibraryFilter): void {
  changeHub({ libraryActiveFilter });
}

/** The folder for a new guide. */
export function activeFolderId(): string | null {
  const { libraryActiveFilter: filter } = currentHub();
  return filter.type === 'folder' ? filter.id : null;
}

/** The selected language follows the interface language, and the next user inherits neither choice. */
export function maintainNewGuideDefaults(): void {
  const resetLanguage = () => setSelectedLanguage(defaultGuideLanguage(currentTranslation().lang));
  resetLanguage();
  onLanguageChange(resetLanguage);
  onSignOut(() => {
    resetLanguage();
    setLibraryActiveFilter(allGuidesFilter);
  });
}
