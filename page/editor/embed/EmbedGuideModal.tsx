import { useMemo, useState } from 'react';
import { guideStepCounts } from '#model/guide/steps/embedded';
import { useHub } from '#page/hub/store';
import { SearchInput } from '#page/ui/controls/Field';
import { Icon } from '#page/ui/Icon';
import { Empty } from '#page/ui/notices';
import { Dialog } from '#page/ui/overlays/Dialog';
import { useTranslation } from '#page/ui/text/translation';
import type { Insertion } from '../commands/command';
import { handleEmbedGuide } from './embed-guide';

interface EmbedGuideModalProps extends Insertion {
  onClose(): void;
}

/** Picks the guide to embed from all the others, those in the trash included. */
export function EmbedGuideModal({ onClose, ...at }: EmbedGuideModalProps) {
  const { t } = useTranslation();
  const guides = useHub((hub) => hub.guides);
  const counts = useMemo(() => guideStepCounts(guides), [guides]);
  const [search, setSearch] = useState('');
  const found = guides.filter(
    ({ id, title }) => id !== at.guideId && title.toLowerCase().includes(search.toLowerCase()),
  );

  function choose(id: string) {
    onClose();
    void handleEmbedGuide(id, at);
  }
  function stepsText(count = 0): string {
    return count === 1 ? t('library.steps_one') : t('library.steps_other', count);
  }
  return (
    <Dialog
      title={t('embedGuide.title')}
      className="max-w-xl"
      onClose={(by) => by === 'button' && onClose()}
    >
      <SearchInput
        placeholder={t('embedGuide.searchPlaceholder')}
        value={search}
        onChange={setSearch}
      />
      <div className="-mx-1 mt-3 h-80 overflow-auto p-1">
        {found.map(({ id, title }) => (
          <button key={id} type="button" className="menu-item" onClick={() => choose(id)}>
            <Icon name="description" />
            <span dir="auto" className="truncate">
              {title}
            </span>{' '}
            <span className="count flex-none">{stepsText(counts.get(id))}</span>
          </button>
        ))}
        {found.length === 0 && (
          <Empty icon="search" title={t('embedGuide.noResults')} className="border-0" />
        )}
      </div>
    </Dialog>
  );
}
