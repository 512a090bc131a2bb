/** What the export menu remembers, and the way from it to the dispatcher. */
import { membersOf } from '#model/json';
import type { ExportOptions } from '#page/export/contract';
import { handleExport } from '#page/export/dispatch';
import { findExportFormat } from '#page/export/formats';
import { UNSET_LANGUAGE } from '#page/export/translate';
import { currentHub } from '#page/hub/store';
import { desktop } from '#page/outside/desktop';
import { type Preference, preference } from '#page/outside/preference';
import { createUserStore } from '#page/session/user-store';
import { currentTranslation } from '#page/ui/text/translation';

export interface ExportSections {
  readonly docs: boolean;
  readonly video: boolean;
}

interface StoredChoices {
  /** Which sections of the menu are unfolded. */
  readonly exportSections: ExportSections;
  /** Empty: none. */
  readonly pinnedExportFormat: string;
  readonly exportLanguage: string;
  readonly autoOpenExport: boolean;
  readonly useDefaultExportDirectory: boolean;
  /** Empty: none. */
  readonly defaultExportDirectory: string;
}

interface ExportChoices extends StoredChoices {
  /**
   * Not persisted. Undefined means no choice, null the default design and a string a template's
   * id; all three must stay distinct on the way to the dispatcher.
   */
  readonly exportTemplateId: ExportOptions['exportTemplateId'];
}

/**
 * The mapped type demands a preference of the right type for each stored choice, so a new field
 * does not compile until it has a key and a default here.
 */
const preferences: { readonly [Name in keyof StoredChoices]: Preference<StoredChoices[Name]> } = {
  exportSections: preference<ExportSections>(
    'stepGuide_export_sections',
    { docs: true, video: true },
    { parse: readSections },
  ),
  pinnedExportFormat: preference('stepGuide_pinned_export_format', ''),
  exportLanguage: preference('veldo_export_language', ''),
  autoOpenExport: preference('veldo_auto_open_export_v2', true),
  useDefaultExportDirectory: preference('veldo_use_default_export_directory', true),
  defaultExportDirectory: preference('veldo_default_export_directory', ''),
};

/**
 * readChoices runs while the module loads, so preferences has to be initialised above this line.
 */
export const useExportChoices = createUserStore<ExportChoices>(readChoices());

function readSections(stored: unknown): ExportSections {
  const { docs, video } = membersOf(stored);
  // Only an explicit false folds a section. A stored { docs: false } gives docs false and video
  // true.
  return { docs: docs !== false, video: video !== false };
}

function readChoices(): ExportChoices {
  return {
    exportSections: preferences.exportSections.get(),
    pinnedExportFormat: preferences.pinnedExportFormat.get(),
    exportLanguage: preferences.exportLanguage.get() || UNSET_LANGUAGE,
    autoOpenExport: preferences.autoOpenExport.get(),
    useDefaultExportDirectory: preferences.useDefaultExportDirectory.get(),
    defaultExportDirectory: preferences.defaultExportDirectory.get(),
    exportTemplateId: undefined,
  };
}

/** Called when the editor opens. */
export function loadExportChoices(): void {
  // Also resets the template choice to undefined. sendDirectory reads the store, so it has to come
  // second.
  useExportChoices.setState(readChoices());
  sendDirectory();
}

export function setExportChoice<Name extends keyof StoredChoices>(
  name: Name,
  value: StoredChoices[Name],
): void {
  // An empty value deletes the entry, and the next read returns the default. False is stored as it
  // is, which the switches need because their default is true.
  if (value === '') preferences[name].remove();
  else preferences[name].set(value);
  useExportChoices.setState({ [name]: value });
  // Runs after the store update, since either setting changes which folder is sent.
  if (name === 'defaultExportDirectory' || name === 'useDefaultExportDirectory') sendDirectory();
}

export function chooseTemplate(exportTemplateId: ExportOptions['exportTemplateId']): void {
  useExportChoices.setState({ exportTemplateId });
}

function sendDirectory(): void {
  const { useDefaultExportDirectory, defaultExportDirectory } = useExportChoices.getState();
  // Sends null when the switch is off or the folder is empty. Switching off does not erase the
  // path, so switching on again sends it once more.
  desktop.setDefaultExportDirectory((useDefaultExportDirectory && defaultExportDirectory) || null);
}

/** Opens the system's folder chooser. Cancelling it changes nothing. */
export async function chooseExportDirectory(): Promise<void> {
  const { t } = currentTranslation();
  const directory = await desktop.selectExportDirectory(t('export.defaultDirectory'));
  if (directory) setExportChoice('defaultExportDirectory', directory);
}

/** Exports with the chosen language and template. A document asks for the default folder while there is none. */
export async function handleExportClick(key: string, options: ExportOptions = {}): Promise<void> {
  // Language and template are taken before the folder chooser may open, so this export keeps the
  // values that held at the click.
  const { exportLanguage, exportTemplateId, useDefaultExportDirectory, defaultExportDirectory } =
    useExportChoices.getState();
  const isDocument = findExportFormat(key)?.section === 'documents';
  if (isDocument && useDefaultExportDirectory && !defaultExportDirectory) {
    // The chooser is awaited, and another guide may be open by the time it closes. Then the export
    // is dropped, as it would run for a guide the user did not click on. Cancelling the chooser
    // does not stop the export.
    const guideId = currentHub().currentGuide?.id;
    await chooseExportDirectory();
    if (currentHub().currentGuide?.id !== guideId) return;
  }
  // The stored choices come last and override fields of the same name in options.
  await handleExport(key, { ...options, exportLanguage, exportTemplateId });
}
