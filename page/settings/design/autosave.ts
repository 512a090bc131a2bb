/** Saves edited templates a second after their last change. */
import type { ExportTemplate } from '#model/account/template';
import { updateTemplate } from '#page/outside/cloud/templates';
import { currentSession } from '#page/session/session';
import { onSignOut } from '#page/session/user-store';
import { clearSuccess } from '../success-banner';
import { showSaveError, succeeds } from './cloud-write';
import { useDesigner } from './state';

const AUTOSAVE_DELAY_MS = 1000;
const SAVED_MARK_MS = 2000;

/** Edits that are waiting or being written, by template id. */
const drafts = new Map<string, { readonly template: ExportTemplate; isWaiting: boolean }>();
let saveTimer: ReturnType<typeof setTimeout> | undefined;
let markTimer: ReturnType<typeof setTimeout> | undefined;
let isFailing = false;

onSignOut(() => drafts.clear());

export function scheduleSave(template: ExportTemplate): void {
  drafts.set(template.id, { template, isWaiting: true });
  clearTimeout(saveTimer);
  saveTimer = setTimeout(saveNow, AUTOSAVE_DELAY_MS);
}

/** Starts the saves that are waiting. */
export function saveNow(): void {
  clearTimeout(saveTimer);
  for (const draft of drafts.values()) {
    if (!draft.isWaiting) continue;
    draft.isWaiting = false;
    void save(draft.template);
  }
}

/** Returns the edited state that the live list may not have yet. */
export function draftOf(id: string): ExportTemplate | undefined {
  return drafts.get(id)?.template;
}

export function cancelSave(id: string): void {
  drafts.delete(id);
}

/** Lets the next failure be reported, even if the last save failed too. */
export function forgetFailures(): void {
  isFailing = false;
}

/** Sharing has its own switches: a save must not write back the state that they had when editing began. */
export function withoutSharing(template: ExportTemplate): ExportTemplate {
  const { isShared: _isShared, isGlobalDefault: _isGlobalDefault, ...design } = template;
  return design;
}

async function save(template: ExportTemplate): Promise<void> {
  const { user } = currentSession();
  if (!user) return;
  clearTimeout(markTimer);
  useDesigner.setState({ saveState: 'saving' });
  const record = { ...withoutSharing(template), modifiedAt: new Date().toISOString() };
  const isSaved = await succeeds(updateTemplate(user.uid, record));
  if (currentSession().user?.uid !== user.uid) return;
  if (draftOf(template.id) === template) drafts.delete(template.id);

  if (isSaved) clearSuccess();
  else if (!isFailing) showSaveError();
  isFailing = !isSaved;
  useDesigner.setState({ saveState: isSaved ? 'saved' : 'idle' });
  clearTimeout(markTimer);
  markTimer = setTimeout(() => useDesigner.setState({ saveState: 'idle' }), SAVED_MARK_MS);
}
