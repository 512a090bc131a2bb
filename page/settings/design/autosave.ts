/** Saves edited templates a second after their last change. */
import { type Change, changeSince } from '#model/account/fields';
import type { ExportTemplate } from '#model/account/template';
import { type TemplateChange, updateTemplate } from '#page/outside/cloud/templates';
import { currentSession } from '#page/session/session';
import { onSignOut } from '#page/session/user-store';
import { clearSuccess } from '../success-banner';
import { showSaveError, succeeds } from './cloud-write';
import { useDesigner } from './state';

const AUTOSAVE_DELAY_MS = 1000;
const SAVED_MARK_MS = 2000;

interface Draft {
  readonly template: ExportTemplate;
  /** As it was last stored from here, or when the editing began. */
  base: ExportTemplate;
  isWaiting: boolean;
}

/** Edits that are waiting or being written, by template id. What could not be written waits for the next save. */
const drafts = new Map<string, Draft>();
let saveTimer: ReturnType<typeof setTimeout> | undefined;
let markTimer: ReturnType<typeof setTimeout> | undefined;
let isFailing = false;

onSignOut(() => drafts.clear());

/** @param base the template before this edit */
export function scheduleSave(template: ExportTemplate, base: ExportTemplate): void {
  const unsaved = drafts.get(template.id);
  drafts.set(template.id, { template, base: unsaved?.base ?? base, isWaiting: true });
  clearTimeout(saveTimer);
  saveTimer = setTimeout(saveNow, AUTOSAVE_DELAY_MS);
}

/** Starts the saves that are waiting. */
export function saveNow(): void {
  clearTimeout(saveTimer);
  for (const draft of drafts.values()) {
    if (!draft.isWaiting) continue;
    draft.isWaiting = false;
    void save(draft);
  }
}

/** Returns the edited state that the live list may not have yet. */
export function draftOf(id: string): ExportTemplate | undefined {
  return drafts.get(id)?.template;
}

/** Returns the function that schedules the save again. */
export function cancelSave(id: string): () => void {
  const draft = drafts.get(id);
  drafts.delete(id);
  return () => draft && scheduleSave(draft.template, draft.base);
}

/** Lets the next failure be reported, even if the last save failed too. */
export function forgetFailures(): void {
  isFailing = false;
}

/**
 * What to write of a template: only what was changed here, for another computer may have changed the rest. One that was
 * deleted there is written whole.
 */
export function recordOf(
  template: ExportTemplate,
  changes: Change<ExportTemplate> = {},
): TemplateChange {
  const isStored = currentSession().templates.some(({ id }) => id === template.id);
  // Sharing has its own switches: a save must not write back the state that they had when editing began.
  const {
    isShared: _isShared,
    isGlobalDefault: _isGlobalDefault,
    ...design
  } = isStored ? changes : template;
  return { ...design, id: template.id };
}

async function save(draft: Draft): Promise<void> {
  const { user } = currentSession();
  if (!user) return;
  const { template, base } = draft;
  clearTimeout(markTimer);
  useDesigner.setState({ saveState: 'saving' });
  const record = recordOf(template, changeSince(base, template));
  const isSaved = await succeeds(
    updateTemplate(user.uid, { ...record, modifiedAt: new Date().toISOString() }),
  );
  if (currentSession().user?.uid !== user.uid) return;
  const latest = drafts.get(template.id);
  if (latest !== draft) {
    if (latest && isSaved) latest.base = template;
  } else if (isSaved) drafts.delete(template.id);
  else draft.isWaiting = true;

  if (isSaved) clearSuccess();
  else if (!isFailing) showSaveError();
  isFailing = !isSaved;
  useDesigner.setState({ saveState: isSaved ? 'saved' : 'idle' });
  clearTimeout(markTimer);
  markTimer = setTimeout(() => useDesigner.setState({ saveState: 'idle' }), SAVED_MARK_MS);
}
