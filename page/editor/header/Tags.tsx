import { joinTags } from '#model/guide/library/tags';
import { applyHeaderBoxes } from '#page/guides/header-boxes';
import { handleUpdateTags } from '#page/guides/operations/guide';
import { changeHub, currentHub, useHub } from '#page/hub/store';
import { useTranslation } from '#page/ui/text/translation';
import { AiRowButton } from '../ai/header-buttons';
import { useGuide, useReadOnly } from '../open-guide';
import { useOpener } from '../use-opener';
import { LineBox } from './LineBox';

const setTypedTags = (typedTags: string | undefined) => changeHub({ typedTags });

function handleEditTagsSave(): void {
  if (currentHub().typedTags === undefined) return;
  // In memory first, so that the tags outlast a write that fails.
  applyHeaderBoxes();
  const { currentGuide } = currentHub();
  if (currentGuide) void handleUpdateTags(currentGuide.id, currentGuide.tags);
}

export function Tags() {
  const { t } = useTranslation();
  const isReadOnly = useReadOnly();
  const tags = useGuide((guide) => guide.tags) ?? [];
  const typedTags = useHub((hub) => hub.typedTags);
  const opener = useOpener(typedTags !== undefined);
  const chips = tags.map((tag, index) => (
    <span key={index} className="tag max-w-full">
      <span dir="auto" className="truncate">
        {tag}
      </span>
    </span>
  ));

  if (isReadOnly) return <div className="flex flex-wrap gap-2 empty:hidden">{chips}</div>;
  return (
    <div className="group/row -mx-2 -mt-1 flex items-start gap-2">
      {typedTags === undefined ? (
        <button
          ref={opener}
          type="button"
          title={t('library.tags.edit')}
          className="flex min-h-9 min-w-0 flex-1 flex-wrap items-center gap-2 rounded-md px-2 py-1.5 hover:bg-ink/5"
          onClick={() => setTypedTags(joinTags(tags))}
        >
          {tags.length ? chips : <i className="text-sm text-muted">{t('library.tags.edit')}</i>}
        </button>
      ) : (
        <LineBox
          aria-label={t('library.tags.title')}
          placeholder={t('library.tags.placeholder')}
          className="min-h-9 px-[7px] py-1"
          value={typedTags}
          onChange={setTypedTags}
          onSave={handleEditTagsSave}
          onCancel={() => setTypedTags(undefined)}
        />
      )}
      <AiRowButton task="tags" />
    </div>
  );
}
