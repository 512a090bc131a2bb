import { useState, type KeyboardEvent } from 'react';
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

  function add() {
    const parts = typed.split(',').map((tag) => tag.trim());
    const more = parts.filter(Boolean);
    if (!more.length) return;
    changeOpenGuide((guide) => ({
      ...guide,
      tags: normalizeTags([...guide.tags, ...more], currentHub().guides),
    }));
    setTyped('');
  }
  const addOnEnter = ({ key, nativeEvent }: KeyboardEvent) =>
    key === 'Enter' && !nativeEvent.isComposing && add();
  const remove = (tag: string) =>
    changeOpenGuide((guide) => ({ ...guide, tags: guide.tags.filter((other) => other !== tag) }));

  return (
    <div className="flex flex-wrap items-center gap-2">
      {tags.map((tag) => (
        <span key={tag} className="tag">
          {tag}
          <button
            type="button"
            aria-label={`${t('common.delete')}: ${tag}`}
            onClick={() => remove(tag)}
          >
            <Icon name="close" className="text-[16px]!" />
          </button>
        </span>
      ))}
      <TextInput
        className="min-h-8 w-auto min-w-64 flex-1 py-1"
        aria-label={t('library.tags.title')}
        placeholder={t('library.tags.placeholder')}
        value={typed}
        onChange={setTyped}
        onKeyDown={addOnEnter}
        onBlur={add}
      />
    </div>
  );
}
