import { type KeyboardEvent, useState } from 'react';
import { handleUpdateVideoNote } from '#page/guides/operations/videos';
import { preference } from '#page/outside/preference';
import { TextArea } from '#page/ui/controls/Field';
import { Icon } from '#page/ui/Icon';
import { useTranslation } from '#page/ui/text/translation';
import { focusOnMount, useOpener } from '../use-opener';
import { useTextEdit } from './use-text-edit';

const collapsed = preference('veldo_video_notes_collapsed', false);

/** The plain-text note of a recording. */
export function VideoNotes({ index, note }: { readonly index: number; readonly note: string }) {
  const { t } = useTranslation();
  const [isCollapsed, setCollapsed] = useState(collapsed.get);
  const edit = useTextEdit(note, (text) => void handleUpdateVideoNote(index, text));
  const opener = useOpener(edit.draft !== undefined);

  function toggle() {
    collapsed.set(!isCollapsed);
    setCollapsed(!isCollapsed);
  }
  function handleKeyDown(event: KeyboardEvent) {
    if (event.key === 'Escape' && !event.nativeEvent.isComposing) edit.cancel();
  }
  return (
    <section className="grid gap-2">
      <button
        type="button"
        aria-expanded={!isCollapsed}
        className="flex items-center gap-1 justify-self-start text-sm font-semibold"
        onClick={toggle}
      >
        {t('stepGuide.videoNotes')}
        <Icon
          name={isCollapsed ? 'expand_more' : 'expand_less'}
          className="text-[20px] text-muted"
        />
      </button>
      {/* Text and box have one height: otherwise the dialog would move under the click that ends the edit. */}
      {!isCollapsed &&
        (edit.draft === undefined ? (
          <button
            ref={opener}
            type="button"
            className={`input flex h-20 min-h-0 items-start overflow-y-auto py-2 text-left wrap-anywhere whitespace-pre-wrap ${note ? '' : 'text-muted italic'}`}
            onClick={edit.start}
          >
            {note || t('stepGuide.videoNotesEmpty')}
          </button>
        ) : (
          <TextArea
            ref={focusOnMount}
            aria-label={t('stepGuide.videoNotes')}
            placeholder={t('stepGuide.videoNotesPlaceholder')}
            className="h-20 min-h-0 resize-none py-2"
            value={edit.draft}
            onChange={edit.setDraft}
            onBlur={edit.save}
            onKeyDown={handleKeyDown}
          />
        ))}
    </section>
  );
}
