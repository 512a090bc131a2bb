/** What the source picker remembers between runs. */
import type { CaptureOptions } from '#model/capture/records';
import { oneOf, preference } from '#page/outside/preference';
import { isMac } from '#page/ui/platform';

export type RememberedOptions = Pick<
  CaptureOptions,
  'noAiDescriptions' | 'autoFocus' | 'captureWithEnter' | 'captureActiveWindow'
>;

export const storedOptions = preference<RememberedOptions>(
  'screenPicker.captureOptions',
  parseOptions({}),
  { parse: parseOptions },
);

function parseOptions(stored: unknown): RememberedOptions {
  const record: Partial<Record<keyof RememberedOptions, unknown>> = Object(stored);
  return {
    noAiDescriptions: record.noAiDescriptions === true,
    autoFocus: record.autoFocus === true,
    captureWithEnter: record.captureWithEnter === true,
    captureActiveWindow: record.captureActiveWindow !== false,
  };
}

/** The options that a picker opens with. macOS offers no crop to the active window. */
export function initialOptions(): RememberedOptions {
  const options = storedOptions.get();
  return isMac() ? { ...options, captureActiveWindow: false } : options;
}

export const storedSidebarCollapsed = preference('screenPicker.isSidebarCollapsed', false);

export type Section = 'screens' | 'windows';

/** Empty when both sections are open. */
export const storedCollapsedSection = preference<Section | ''>(
  'screenPicker.collapsedSection',
  '',
  { parse: oneOf('screens', 'windows') },
);
