import { type RefObject, useRef } from 'react';
import { isOn } from '#model/guide/switches';
import { discardEditBoxes, handleEditGuideDescriptionStart } from '#page/guides/edit-boxes';
import { changeHub, useHub } from '#page/hub/store';
import type { EditingArea } from '#page/richtext/editing-area';
import { RichTextEditor } from '#page/richtext/RichTextEditor';
import { IconButton } from '#page/ui/controls/Button';
import { RichText } from '#page/ui/text/Html';
import { useTranslation } from '#page/ui/text/translation';
import { AiDescriptionButton, EmptyDescription } from '../ai/header-buttons';
import { EditBoxButtons } from '../EditBoxButtons';
import { useGuide, useReadOnly } from '../open-guide';
import { useReadingState } from '../read-aloud/playback';
import { SPOTLIGHT } from '../read-aloud/ReadAloud';
import { hasSelectedText } from '../selected-text';
import { typeOn } from '../type-on';
import { useOpener } from '../use-opener';
import { GuideSwitch } from './GuideSwitch';

const READING = '-mx-3 -mb-3 rounded-lg bg-surface p-3 ring-4 ring-primary';

const startEditing = () => void handleEditGuideDescriptionStart();

/** A description that holds only pictures or empty paragraphs has no text. */
function hasText(html: string): boolean {
  return html.replace(/<[^>]*>/g, '').trim() !== '';
}

export function Description() {
  const { t } = useTranslation();
  const isReadOnly = useReadOnly();
  const isVisible = useGuide((guide) => isOn(guide, 'descriptionVisible'));
  const isEditing = useHub((hub) => hub.isEditingGuideDescription);
  const isDictating = useHub((hub) => hub.dictation !== undefined);
  const description = useGuide((guide) => guide.description) ?? '';
  const opener = useOpener(isEditing);
  const area = useRef<EditingArea>(undefined);
  const reading = useReadingState();
  const isEmpty = !hasText(description);
  const isShown = isVisible && !isEditing;
  const canEdit = isShown && !isReadOnly;
  return (
    <div
      id="guide-description-container"
      className={`group/description flex flex-col gap-2 ${reading ? READING : 'border-t pt-3'} ${reading === 'playing' ? SPOTLIGHT : ''}`}
    >
      <div className="flex min-h-8 items-center gap-2">
        <h2 className="flex-1 text-sm font-semibold">{t('stepGuide.descriptionLabel')}</h2>
        {canEdit && !isEmpty && (
          <IconButton
            ref={opener}
            small
            icon="edit"
            title={t('stepGuide.description.edit')}
            className="opacity-0 group-hover/description:opacity-100 focus-visible:opacity-100"
            onClick={startEditing}
          />
        )}
        {isEditing && <AiDescriptionButton area={area} />}
        {!isReadOnly && (
          <GuideSwitch name="descriptionVisible" title={t('stepGuide.showDescriptionInExport')} />
        )}
      </div>
      {/* Without the box, dictated words would have no place to go. */}
      {isEditing && (isVisible || isDictating) && <DescriptionBox area={area} />}
      {isShown && !isEmpty && (
        <div
          role="none"
          className={`-mx-2 -my-1 rounded-md px-2 py-1 ${canEdit ? 'cursor-pointer hover:bg-ink/5' : ''}`}
          onClick={(event) => canEdit && !hasSelectedText(event) && startEditing()}
        >
          <RichText text={description} className="*:last:mb-0" />
        </div>
      )}
      {canEdit && isEmpty && <EmptyDescription editButton={opener} onEdit={startEditing} />}
    </div>
  );
}

function DescriptionBox({ area }: { readonly area: RefObject<EditingArea | undefined> }) {
  const description = useHub((hub) => hub.editGuideDescription);
  const language = useGuide((guide) => guide.language);
  return (
    <div role="none" className="flex flex-col gap-3" onKeyDown={typeOn}>
      <RichTextEditor
        lang={language}
        focusOnOpen="end"
        areaRef={area}
        value={description}
        onChange={(editGuideDescription) => changeHub({ editGuideDescription })}
        onCancel={discardEditBoxes}
        onDictation={(dictation) => changeHub({ dictation })}
      />
      <EditBoxButtons />
    </div>
  );
}
