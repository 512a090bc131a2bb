/*
 * Edits the tags of the open guide: a button on each tag removes it, and a field adds new ones.
 * The unfinished text is kept in the hub as `typedTag`, where `typeTag` writes it. Enter and
 * leaving the field both call `finishTag`, which gets no text from here.
 */
import { useRef, type KeyboardEvent, type MouseEvent } from 'react';
import { changeOpenGuide } from '#page/guides/open-guide';
import { finishTag, typeTag } from '#page/guides/typed-tag';
import { useHub } from '#page/hub/store';
import { Icon } from '#page/ui/Icon';
import { TextInput } from '#page/ui/Field';
import { useTranslation } from '#page/ui/translation';

export function Tags() {
  const { t } = useTranslation();
  // The fallback stands outside the selector, which would otherwise return a new array on each
  // call.
  const tags = useHub((hub) => hub.currentGuide?.tags) ?? [];
  const typed = useHub((hub) => hub.typedTag);
  const field = useRef<HTMLInputElement>(null);

  function press({ key, nativeEvent }: KeyboardEvent) {
    // Drops the unfinished text; the existing tags stay.
    if (key === 'Escape') typeTag('');
    // While an input method is composing, Enter only confirms its suggestion and must not end the
    // tag.
    if (key === 'Enter' && !nativeEvent.isComposing) finishTag();
  }

  /** The keyboard goes on with the next tag, or with the field after the last one. */
  function remove(tag: string, { currentTarget }: MouseEvent) {
    // The parent is the whole tag. With tags a, b and c, removing b focuses the button of c; after
    // c comes the field, which holds no button, so the field itself gets the focus.
    const next = currentTarget.parentElement?.nextElementSibling;
    // The focus moves before the tag is removed, since the pressed button disappears with it and
    // would leave the keyboard nowhere.
    (next?.querySelector('button') ?? field.current)?.focus();
    changeOpenGuide((guide) => ({ ...guide, tags: guide.tags.filter((other) => other !== tag) }));
  }

  return (
    <div className="flex flex-wrap items-center gap-2">
      {tags.map((tag) => (
        <span key={tag} className="tag">
          <span className="truncate" title={tag}>
            {tag}
          </span>
          <button
            type="button"
            aria-label={`${t('common.delete')}: ${tag}`}
            onClick={(event) => remove(tag, event)}
          >
            <Icon name="close" className="text-[16px]!" />
          </button>
        </span>
      ))}
      <TextInput
        ref={field}
        className="min-h-8 w-auto min-w-64 flex-1 py-1"
        aria-label={t('library.tags.title')}
        placeholder={t('library.tags.placeholder')}
        value={typed}
        onChange={typeTag}
        onBlur={finishTag}
        onKeyDown={press}
      />
    </div>
  );
}
