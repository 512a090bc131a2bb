/*
 * Has Chromium report a file input's chooser instead of showing it, and translates the input's
 * attributes into options for `dialog.showOpenDialog`. Chosen files go first to the page link and
 * then into the input; an empty choice becomes a `cancel` event in the page.
 */
import { statSync } from 'node:fs';
import { basename } from 'node:path';
import type { FileFilter, OpenDialogOptions } from 'electron';
import { type Owner, dialog } from '../system/dialog';
import type { Target } from './devtools';
import type { PageLink } from './page-link';

const extensionsByType: Readonly<Record<string, readonly string[] | undefined>> = {
  'image/*': ['png', 'jpg', 'jpeg', 'gif', 'webp', 'svg', 'bmp'],
  'video/*': ['mp4', 'webm', 'mov', 'mkv', 'avi'],
  'audio/*': ['mp3', 'wav', 'ogg', 'm4a'],
};

/** Routes file inputs to the stand-in's own dialog, so that tests can answer it too. */
export async function interceptFileInputs(target: Target, link: PageLink, owner: Owner) {
  const choose = async (backendNodeId: number, mode: string) => {
    const { node } = await target.send('DOM.describeNode', { backendNodeId });
    // A flat list of names and values: in `['type', 'file', 'accept', '.png']`, `accept` is at 2
    // and its value at 3. Without `accept` the lookup hits index 0, so `filters` checks for the
    // attribute separately.
    const attributes = node.attributes ?? [];
    const accept = attributes[attributes.indexOf('accept') + 1] ?? '';
    const several = mode === 'selectMultiple';
    const properties: OpenDialogOptions['properties'] = several ? ['multiSelections'] : [];
    if (attributes.includes('webkitdirectory')) properties.push('openDirectory');
    const filters = attributes.includes('accept') ? filtersFor(accept) : [];
    const { filePaths: files } = await dialog.showOpenDialog(owner, { properties, filters });
    if (!files.length) return cancel(target, backendNodeId);
    // Must come before the files are set, because that fires the input's events and their handlers
    // may already need the paths.
    await link.know(
      files.map((path) => ({ path, name: basename(path), size: statSync(path).size })),
    );
    await target.send('DOM.setFileInputFiles', { files, backendNodeId });
  };
  target.on('Page.fileChooserOpened', ({ backendNodeId, mode }) => {
    // Without a node there is no input to fill.
    if (backendNodeId === undefined) return;
    // The page may have reloaded meanwhile.
    choose(backendNodeId, mode).catch((error: unknown) =>
      console.error('The chosen files did not reach their page:', error),
    );
  });
  await target.send('Page.setInterceptFileChooserDialog', { enabled: true });
}

function filtersFor(accept: string): FileFilter[] {
  const extensions = accept.split(',').flatMap((entry) => {
    const type = entry.trim().toLowerCase();
    return type.startsWith('.')
      ? type.slice(1)
      : (extensionsByType[type] ?? type.replace(/.*\//, ''));
  });
  return [
    { name: 'Suitable files', extensions },
    { name: 'All files', extensions: ['*'] },
  ];
}

/**
 * The event is dispatched on the element itself, so the node id is first resolved to an object
 * that can serve as `this`.
 */
async function cancel(target: Target, backendNodeId: number) {
  const { object } = await target.send('DOM.resolveNode', { backendNodeId });
  await target.send('Runtime.callFunctionOn', {
    objectId: object.objectId,
    functionDeclaration: `function () { this.dispatchEvent(new Event('cancel', { bubbles: true })); }`,
  });
}
