/** A copy in Drive as a row or a card. The view options do not apply to it. */
import { type DriveFileEntry, driveTagsOf, driveTitleOf } from '#model/guide/library/drive-file';
import { handleDownloadGuideFromCloud } from '#page/guides/drive/download';
import { handleDeleteDriveFile } from '#page/guides/drive/list';
import { handleViewCloudGuide } from '#page/guides/drive/preview';
import { IconButton } from '#page/ui/controls/Button';
import { useTranslation } from '#page/ui/text/translation';
import { formatDate, shortened } from '../entries/format';
import { Separator } from '../entries/parts';

interface FileProps {
  readonly file: DriveFileEntry;
}

/**
 * The click handler sits on the whole list item, so a click anywhere but on the buttons opens the
 * preview. A file without a description gets no paragraph, and the row is simply lower.
 */
export function DriveRow({ file }: FileProps) {
  return (
    <li
      {...previewOnClick(file)}
      className="flex cursor-pointer items-center gap-2 py-3 pr-2 pl-4 hover:bg-subtle/60"
    >
      <div className="grid min-w-0 flex-1 grid-cols-1 gap-2">
        <Title file={file} />
        <Tags file={file} className="flex-wrap" />
        {file.description && (
          <p dir="auto" className="text-sm wrap-anywhere">
            {shortened(file.description)}
          </p>
        )}
        <Dates file={file} isInRow />
      </div>
      <Buttons file={file} />
    </li>
  );
}

/**
 * The height is fixed, and the description takes the room that the other parts leave and cuts off
 * the rest. Its paragraph is rendered even when empty, because it pushes the tags and the footer
 * to the bottom.
 */
export function DriveCard({ file }: FileProps) {
  return (
    <li
      {...previewOnClick(file)}
      className="card flex h-72 cursor-pointer flex-col gap-2 p-4 pb-2 hover:shadow-sm"
    >
      <Title file={file} />
      <p dir="auto" className="min-h-0 flex-1 overflow-hidden text-sm wrap-anywhere text-muted">
        {shortened(file.description ?? '')}
      </p>
      <Tags file={file} className="overflow-x-auto [scrollbar-width:none]" />
      <footer className="-mr-2 flex items-center justify-between gap-2">
        <Dates file={file} />
        <Buttons file={file} />
      </footer>
    </li>
  );
}

/** The keyboard gets there through the title, whose click bubbles up. */
function previewOnClick(file: DriveFileEntry) {
  // Returned as props to spread, so that row and card open the preview in the same way.
  return { onClick: () => void handleViewCloudGuide(file) };
}

/**
 * The button has no handler of its own. One that opened the preview would do so twice, because the
 * click also reaches the list item. The tooltip repeats the title in full, since a long one is
 * truncated.
 */
function Title({ file }: FileProps) {
  const title = driveTitleOf(file);
  return (
    <h2 className="flex">
      <button
        type="button"
        dir="auto"
        title={title}
        className="truncate rounded-sm text-start font-semibold"
      >
        {title}
      </button>
    </h2>
  );
}

/**
 * Without tags the box is empty and the "empty:hidden" class removes it, so the parent leaves no
 * gap for it. The class from the caller decides what happens to many tags: they wrap in a row and
 * scroll sideways in a card.
 */
function Tags({ file, className }: FileProps & { readonly className: string }) {
  return (
    <div className={`flex flex-none gap-2 empty:hidden ${className}`}>
      {driveTagsOf(file).map((tag, index) => (
        <span key={index} className="tag flex-none">
          <span dir="auto" className="truncate">
            {tag}
          </span>
        </span>
      ))}
    </div>
  );
}

/**
 * A row puts both dates on one line with a separator and adds who created and who last changed the
 * file. A card has less room, so it stacks the bare dates.
 */
function Dates({ file, isInRow }: FileProps & { readonly isInRow?: boolean }) {
  const { t, lang } = useTranslation();
  // For the name "Ann" this gives " by Ann" in a row and nothing in a card.
  const by = (name = '') => (isInRow ? ` by ${name}` : '');
  return (
    <p className={`text-xs text-muted ${isInRow ? 'flex flex-wrap items-center gap-x-2' : 'grid'}`}>
      <span>
        {t('library.createdOn')} {formatDate(file.createdTime, lang)}
        {by(file.owners?.[0]?.displayName)}
      </span>
      {isInRow && <Separator />}
      <span>
        {t('library.modifiedOn')} {formatDate(file.modifiedTime, lang)}
        {by(file.lastModifyingUser?.displayName)}
      </span>
    </p>
  );
}

function Buttons({ file }: FileProps) {
  const { t } = useTranslation();
  // The handlers of the buttons run first, then the click stops here. Without this, a download or
  // a deletion would also open the preview of the list item around it.
  return (
    <div role="none" className="flex flex-none" onClick={(event) => event.stopPropagation()}>
      <IconButton
        small
        icon="cloud_download"
        title={t('library.actions.download')}
        onClick={() => void handleDownloadGuideFromCloud(file)}
      />
      <IconButton
        small
        icon="delete"
        title={t('common.delete')}
        onClick={() => void handleDeleteDriveFile(file.id, driveTitleOf(file))}
      />
    </div>
  );
}
