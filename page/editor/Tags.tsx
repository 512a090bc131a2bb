import { useRef, useState, type KeyboardEvent, type MouseEvent } from 'react';
import { normalizeTags } from '#model/guide/tags';
import { changeOpenGuide } from '#page/guides/open-guide';
import { currentHub, useHub } from '#page/hub/store';
import { Icon } from '#page/ui/Icon';
import { TextInput } from '#page/ui/Field';
import { useTranslation } from '#page/ui/translation';

export function Tags() {
  const { t } = useTranslation();
  const tags = useHub((hub) => hub.currentGuide?.tags) ?? [];
  const [typed, setTyped] = useState('');
  const field = useRef<HTMLInputElement>(null);

  /** Everything before the last comma becomes tags. */
  function take(text: string) {
    const words = text.split(',');
    setTyped((words.pop() ?? '').trimStart());
    const more = words.map((tag) => tag.trim()).filter(Boolean);
    if (!more.length) return;
    changeOpenGuide((guide) => ({
      ...guide,
      tags: normalizeTags([...guide.tags, ...more], currentHub().guides),
    }));
  }
  const finish = () => take(`${typed},`);
  function press({ key, nativeEvent }: KeyboardEvent) {
    if (key === 'Escape') setTyped('');
    if (key === 'Enter' && !nativeEvent.isComposing) finish();
  }

  /** The keyboard goes on with the next tag, or with the field after the last one. */
  function remove(tag: string, { currentTarget }: MouseEvent) {
    const next = currentTarget.parentElement?.nextElementSibling;
    (next?.querySelector('button') ?? field.current)?.focus();
    changeOpenGuide((guide) => ({ ...guide, tags: guide.tags.filter((other) => other !== tag) }));
  }

  return (
    <div className="flex flex-wrap items-center gap-2">
      {tags.map((tag) => (
        <span key={tag} className="tag">
          {tag}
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
        onChange={take}
        onBlur={finish}
        onKeyDown={press}
      />
    </div>
  );
}
