/** What the editor remembers from one opening to the next, in both windows. */
import { defaultToolOptions, type ToolOptions } from '#model/annotation/tool-options';
import { preference } from '#page/outside/preference';
import type { EditorState } from './state/state';
import type { EditorStore } from './state/store';
import { defaultToolOrder, type Tool } from './tools';

/**
 * The key is where earlier choices are found, so changing it would lose them.
 */
const storedToolOptions = preference('veldo-editor-tool-options', defaultToolOptions, {
  parse: parseToolOptions,
});

const storedToolOrder = preference('imageEditorToolOrder', defaultToolOrder, {
  parse: parseToolOrder,
});

export function storedTools(): Pick<EditorState, 'toolOptions' | 'toolOrder'> {
  return { toolOptions: storedToolOptions.get(), toolOrder: storedToolOrder.get() };
}

/** Stores both now, which mends an invalid entry, and each after every change. Returns the unsubscribe function. */
export function rememberTools(store: EditorStore): () => void {
  // Without `before`, as in the first call, both comparisons differ and both are written. Later
  // calls compare by identity, so a change has to replace the object, not alter it.
  const write = ({ toolOptions, toolOrder }: EditorState, before?: EditorState) => {
    if (toolOptions !== before?.toolOptions) storedToolOptions.set(toolOptions);
    if (toolOrder !== before?.toolOrder) storedToolOrder.set(toolOrder);
  };
  write(store.getState());
  return store.subscribe(write);
}

/** Whatever is missing, or of the wrong type, takes its default. */
export function parseToolOptions(stored: unknown): ToolOptions {
  // Goes through the defaults, so a stored category that they don't have is dropped.
  const categories = Object.entries(defaultToolOptions).map(([category, defaults]) => {
    const fallbacks = fieldsOf(defaults);
    // The types have to match: a stored '4' is dropped where the default is the number 4. Names
    // without a default are kept, except that `fill` must be a string in any case.
    const valid = Object.entries(fieldsOf(fieldsOf(stored)[category])).filter(([name, value]) => {
      if (name === 'fill') return typeof value === 'string';
      return !(name in fallbacks) || typeof value === typeof fallbacks[name];
    });
    // Valid values come last, so that they win over the defaults.
    return [category, { ...fallbacks, ...Object.fromEntries(valid) }];
  });
  return Object.fromEntries(categories) as ToolOptions;
}

function fieldsOf(value: unknown): Readonly<Record<string, unknown>> {
  // `typeof null` is 'object' too, but spreading null gives an empty record.
  return typeof value === 'object' ? { ...value } : {};
}

export function parseToolOrder(stored: unknown): readonly Tool[] | undefined {
  if (!Array.isArray(stored) || stored.length !== defaultToolOrder.length) return undefined;
  // Equal length plus every default tool present leaves no room for duplicates or strangers: with
  // defaults a, b, c, a stored a, b, b fails for want of c.
  return defaultToolOrder.every((tool) => stored.includes(tool)) ? (stored as Tool[]) : undefined;
}
