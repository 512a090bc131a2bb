/*
 * Shows the tags of a guide as one button and swaps it for a text box while the shared library
 * state names this guide as the one being edited. The state holds a single id, so opening one box
 * closes another. Enter and leaving the box save, Escape discards. Closing by key also returns the
 * focus to the button, whereas a blur leaves it where the user has put it.
 */
import { type KeyboardEvent, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { GuideListItem } from '#model/guide/library/list-item';
import { joinTags, splitTags } from '#model/guide/library/tags';
import { handleUpdateTags } from '#page/guides/operations/guide';
import { TextInput } from '#page/ui/controls/Field';
import { useTranslation } from '#page/ui/text/translation';
import { setEditingTagsFor, useLibrary } from '../state';
import { useViewOptions } from '../view-options';

interface TagsProps {
  readonly guide: GuideListItem;
  readonly className: string;
  readonly chipsClassName: string;
}

/** The tags of a guide. A click turns them into a text box. */
export function Tags({ guide, className, chipsClassName }: TagsProps) {
  const { t } = useTranslation();
  const isEditing = useLibrary((state) => state.editingTagsFor === guide.id);
  const showTags = useViewOptions((options) => options.showTags);
  const chips = useRef<HTMLButtonElement>(null);
  // Editing wins over the view option, so the box can open even where tags are hidden.
  if (!isEditing && !showTags) return null;

  function closeAndRefocus() {
    // Forces the render at once. Without it the button would not exist yet on the next line, the
    // ref would be null and the focus would be lost.
    flushSync(() => setEditingTagsFor(undefined));
    chips.current?.focus();
  }
  return (
    <div className={className}>
      {isEditing ? (
        <TagBox guide={guide} onClosedByKey={closeAndRefocus} />
      ) : (
        <button
          ref={chips}
          type="button"
          title={t('library.tags.edit')}
          className={`min-h-6 rounded-sm ${chipsClassName}`}
          onClick={(event) => {
            // In a row this button lies inside the area that opens the guide, so the click must
            // not travel on.
            event.stopPropagation();
            setEditingTagsFor(guide.id);
          }}
        >
          {guide.tags.map((tag, index) => (
            <span key={index} className="tag">
              <span dir="auto" className="truncate">
                {tag}
              </span>
            </span>
          ))}
          {!guide.tags.length && <i className="text-xs text-muted">{t('library.tags.edit')}</i>}
        </button>
      )}
    </div>
  );
}

/**
 * Defined outside the component to stay the same function. React calls a ref callback again when
 * its identity changes, so an inline one would take the focus on every render.
 */
function focusOnMount(input: HTMLInputElement | null): void {
  input?.focus();
}

interface TagBoxProps {
  readonly guide: GuideListItem;
  onClosedByKey(): void;
}

function TagBox({ guide, onClosedByKey }: TagBoxProps) {
  const { t } = useTranslation();
  // A snapshot from when the box opened. It does not follow later changes of the guide, and save
  // compares with it to see whether the user has edited anything.
  const [openedWith] = useState(() => joinTags(guide.tags));
  const [text, setText] = useState(openedWith);
  /** A blur follows Enter and Escape, and must not save. */
  const isClosed = useRef(false);

  function save() {
    // Without an edit, tags that the AI has written meanwhile stay.
    if (text !== openedWith) void handleUpdateTags(guide.id, splitTags(text));
  }
  function handleBlur() {
    // The key handler has already saved or discarded the text by then.
    if (isClosed.current) return;
    save();
    setEditingTagsFor(undefined);
  }
  function handleKeyDown(event: KeyboardEvent) {
    // While an input method is composing, Enter and Escape belong to it: Enter may just confirm a
    // character and must not close the box.
    if (event.nativeEvent.isComposing || !['Enter', 'Escape'].includes(event.key)) return;
    // Otherwise Enter would press the button that gets the focus.
    event.preventDefault();
    isClosed.current = true;
    // Comes before the closing, which removes the box. The closed mark is set earlier still,
    // because that removal can cause the blur.
    if (event.key === 'Enter') save();
    onClosedByKey();
  }
  return (
    <TextInput
      ref={focusOnMount}
      // As high as the chips, so that nothing moves under a click that closes the box.
      className="block h-6 min-h-0 rounded-sm px-2 py-0 text-xs"
      aria-label={t('library.tags.edit')}
      placeholder={t('library.tags.placeholder')}
      value={text}
      onChange={setText}
      onBlur={handleBlur}
      onKeyDown={handleKeyDown}
      onClick={(event) => event.stopPropagation()}
    />
  );
}
