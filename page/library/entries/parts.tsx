/** What the row and the card of a guide have in common. */
import { type DragEvent, useMemo } from 'react';
import type { Folder } from '#model/guide/guide';
import type { GuideListItem } from '#model/guide/library/list-item';
import { handleViewGuide } from '#page/guides/open-guide';
import { IconButton } from '#page/ui/controls/Button';
import { Icon } from '#page/ui/Icon';
import { FolderFilledIcon, StarFilledIcon } from '#page/ui/pictures';
import { useTranslation } from '#page/ui/text/translation';
import { startGuideDrag } from '../drag';
import { handleToggleSelection } from '../selection';
import { useLibrary } from '../state';
import { useViewOptions } from '../view-options';
import { descriptionPreview, formatDate, formatStepCount } from './format';
import { GuideMenu } from './GuideMenu';

interface GuideProps {
  readonly guide: GuideListItem;
}

export interface EntryProps extends GuideProps {
  /** With the steps of embedded guides. */
  readonly stepCount: number;
  /**
   * Undefined leaves out the folder mark.
   */
  readonly folder: Folder | undefined;
}

/**
 * Gathers the state and the actions that both layouts need, so that they differ only in markup.
 * The caller spreads dragProps on the list item and puts open on the area that is to react to
 * clicks.
 */
export function useEntry(guide: GuideListItem) {
  const { id, description, deletedAt } = guide;
  // Reduces the selection to a yes or no for this guide, so selecting another one leaves the
  // result unchanged.
  const isSelected = useLibrary((state) => state.selectedGuideIds.includes(id));
  const isEditingTags = useLibrary((state) => state.editingTagsFor === id);
  const showDescription = useViewOptions((options) => options.showDescription);
  // Extracting plain text from the HTML is worth keeping between renders. With descriptions
  // switched off the preview is an empty string, for which row and card leave out the paragraph.
  const preview = useMemo(
    () => (showDescription ? descriptionPreview(description) : ''),
    [showDescription, description],
  );
  // In a draggable element, the mouse cannot select the text of a field.
  const draggable = !deletedAt && !isEditingTags;

  // Text selected inside an entry can start a drag even when the entry itself is not draggable.
  // That event bubbles up to here and is cancelled, so guides in the trash or with open tags stay
  // put.
  function onDragStart(event: DragEvent) {
    if (draggable) startGuideDrag(event, id);
    else event.preventDefault();
  }
  return {
    isSelected,
    preview,
    dragProps: { draggable, onDragStart },
    open: () => void handleViewGuide({ id }),
  };
}

/** A button, so that the keyboard reaches it. Its click goes on to the area that opens the guide. */
export function Title({ guide }: GuideProps) {
  const { t } = useTranslation();
  return (
    <button
      type="button"
      id={guide.id}
      dir="auto"
      title={guide.title}
      className="min-w-0 truncate rounded-sm text-left font-semibold"
    >
      {guide.title || t('app.steps.blankGuideTitle')}
    </button>
  );
}

/** Marks beside the title for copies of the guide elsewhere. */
export function Badges({ guide }: GuideProps) {
  const { lang } = useTranslation();
  return (
    <>
      {guide.driveFileId && (
        <Icon
          name="cloud"
          className="flex-none text-[18px] text-info"
          title={`Synced: ${formatDate(guide.lastSynced, lang)}`}
        />
      )}
      {guide.isPublishedToKB && (
        <Icon
          name="menu_book"
          className="flex-none text-[18px] text-success"
          title="Publicado en Knowledge Base"
        />
      )}
    </>
  );
}

/**
 * A thin vertical line, drawn as the left border of an empty element.
 */
export function Separator() {
  return <i className="h-3 border-l" />;
}

/**
 * Returns a fragment, so the parts become direct children of the caller's flex line and take its
 * spacing. A guide that was never modified shows its creation date alone, without a separator.
 */
export function Dates({ guide }: GuideProps) {
  const { t, lang } = useTranslation();
  return (
    <>
      <span>{`${t('library.createdOn')} ${formatDate(guide.createdAt, lang)}`}</span>
      {guide.modifiedAt && (
        <>
          <Separator />
          <span>{`${t('library.modifiedOn')} ${formatDate(guide.modifiedAt, lang)}`}</span>
        </>
      )}
    </>
  );
}

/**
 * The step count always shows, even for 0, while the folder and the star appear only when they
 * apply.
 */
export function StepsAndMarks({ guide, stepCount, folder }: EntryProps) {
  const { t } = useTranslation();
  return (
    <span className="flex items-center gap-2">
      {formatStepCount(stepCount, t)}
      {folder && (
        <FolderFilledIcon
          className="text-[16px]"
          customColor={folder.color}
          title={t('library.inFolder', folder.name)}
        />
      )}
      {guide.isFavorite && (
        <StarFilledIcon className="text-[16px]" title={t('library.folders.favorites')} />
      )}
    </span>
  );
}

/**
 * Uses opacity instead of removing the element, so the button keeps its room and can still be
 * reached by keyboard, which makes it visible. The hover part relies on the "group" class that row
 * and card set on their list item.
 */
const shownOnHover = 'opacity-0 group-hover:opacity-100 focus-visible:opacity-100';

/**
 * The checkbox of a selected guide stays visible without hovering, so the selection can be seen at
 * a glance. Row and card both place these controls outside the area that opens the guide, so the
 * clicks need no stopping here. A new layout has to do the same or stop them itself.
 */
export function Controls({ guide, isSelected }: GuideProps & { readonly isSelected: boolean }) {
  return (
    <div className="flex flex-none items-center">
      <IconButton
        small
        lang="es"
        icon={isSelected ? 'check_box' : 'check_box_outline_blank'}
        title={isSelected ? 'Deseleccionar' : 'Seleccionar'}
        className={isSelected ? 'text-primary' : shownOnHover}
        onClick={() => handleToggleSelection(guide.id)}
      />
      <GuideMenu guide={guide} />
    </div>
  );
}
