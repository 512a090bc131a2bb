import { applyHeaderBoxes } from '#page/guides/header-boxes';
import { changeHub, useHub } from '#page/hub/store';
import { useTranslation } from '#page/ui/text/translation';
import { AiRowButton } from '../ai/header-buttons';
import { useGuide, useReadOnly } from '../open-guide';
import { useOpener } from '../use-opener';
import { LineBox } from './LineBox';

const setTypedTitle = (typedTitle: string | undefined) => changeHub({ typedTitle });

export function Title() {
  const { t } = useTranslation();
  const isReadOnly = useReadOnly();
  const title = useGuide((guide) => guide.title) ?? '';
  const typedTitle = useHub((hub) => hub.typedTitle);
  const opener = useOpener(typedTitle !== undefined);

  if (isReadOnly)
    return (
      <h1 dir="auto" className="text-2xl font-semibold wrap-anywhere">
        {title}
      </h1>
    );
  return (
    <div className="group/row -mx-2 -mt-1 flex items-start gap-2">
      {typedTitle === undefined ? (
        <h1 className="min-w-0 flex-1 text-2xl font-semibold wrap-anywhere">
          <button
            ref={opener}
            dir="auto"
            type="button"
            title={t('stepGuide.tooltips.editTitle')}
            className="block min-h-11 w-full rounded-md px-2 py-1 text-start hover:bg-ink/5"
            onClick={() => setTypedTitle(title)}
          >
            {title}
          </button>
        </h1>
      ) : (
        <LineBox
          aria-label={t('stepGuide.tooltips.editTitle')}
          className="px-[7px] py-[3px] text-2xl font-semibold"
          value={typedTitle}
          onChange={setTypedTitle}
          onSave={applyHeaderBoxes}
          onCancel={() => setTypedTitle(undefined)}
        />
      )}
      <AiRowButton task="title" />
    </div>
  );
}
