/** Saves edited templates a second after their last change. */
import { type Change, changeSince, fieldsOf, withFields } from '#model/account/fields';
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
  /** What the cloud may hold: the state stored last, or when the editing began, and those being written. */
  stored: readonly ExportTemplate[];
  isWaiting: boolean;
  saving?: Promise<void>;
}

/** Edits that are waiting or being written, by template id. What could not be written waits for the next save. */
const drafts = new Map<string, Draft>();
let saveTimer: ReturnType<typeof setTimeout> | undefined;
let markTimer: ReturnType<typeof setTimeout> | undefined;
let isFailing = false;

onSignOut(() => drafts.clear());

/** @param base the template before this edit */
export function scheduleSave(template: ExportTemplate, base: ExportTemplate): void {
  schedule({ template, stored: drafts.get(template.id)?.stored ?? [base], isWaiting: true });
}

function schedule(draft: Draft): void {
  drafts.set(draft.template.id, draft);
  clearTimeout(saveTimer);
  saveTimer = setTimeout(saveNow, AUTOSAVE_DELAY_MS);
}

/** Starts the saves that are waiting. */
export function saveNow(): void {
  clearTimeout(saveTimer);
  for (const draft of drafts.values()) {
    if (!draft.isWaiting) continue;
    draft.isWaiting = false;
    draft.saving = save(draft);
  }
}

/** Starts the saves that are waiting, and resolves when none is running. */
export async function finishSaving(): Promise<void> {
  saveNow();
  await Promise.all(Array.from(drafts.values(), ({ saving }) => saving));
}

/** Returns the edited state that the live list may not have yet. */
export function draftOf(id: string): ExportTemplate | undefined {
  return drafts.get(id)?.template;
}

/** Returns the function that schedules the save again. */
export function cancelSave(id: string): () => void {
  const draft = drafts.get(id);
  drafts.delete(id);
  return () => draft && schedule({ ...draft, isWaiting: true });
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
  const { template } = draft;
  clearTimeout(markTimer);
  useDesigner.setState({ saveState: 'saving' });
  const record = recordOf(template, changesOf(draft));
  draft.stored = [...draft.stored, template];
  const isSaved = await succeeds(
    updateTemplate(user.uid, { ...record, modifiedAt: new Date().toISOString() }),
  );
  if (currentSession().user?.uid !== user.uid) return;
  const latest = drafts.get(template.id);
  if (latest) latest.stored = storedAfter(latest.stored, template, isSaved);
  if (latest === draft) {
    if (isSaved) drafts.delete(template.id);
    else draft.isWaiting = true;
  }

  if (isSaved) clearSuccess();
  else if (!isFailing) showSaveError();
  isFailing = !isSaved;
  useDesigner.setState({ saveState: isSaved ? 'saved' : 'idle' });
  clearTimeout(markTimer);
  markTimer = setTimeout(() => useDesigner.setState({ saveState: 'idle' }), SAVED_MARK_MS);
}

/** A change that is taken back while it is being written must be written once more. */
function changesOf({ template, stored }: Draft): Change<ExportTemplate> {
  const fields = stored.flatMap((state) => fieldsOf(changeSince(state, template)));
  return withFields<object>({}, fields);
}

/** Writes end in the order in which they began. */
function storedAfter(
  stored: Draft['stored'],
  written: ExportTemplate,
  isSaved: boolean,
): Draft['stored'] {
  if (!isSaved) return stored.filter((state) => state !== written);
  return stored.slice(Math.max(0, stored.indexOf(written)));
}
