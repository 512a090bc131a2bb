import type { ExportOptions } from '#page/export/contract';
import { type ExportFormat, exportFormats } from '#page/export/formats';
import { advanceTutorial } from '#page/hub/tutorial';
import { IconButton } from '#page/ui/controls/Button';
import { Icon } from '#page/ui/Icon';
import { useTranslation } from '#page/ui/text/translation';
import { tutorialTargets } from '#page/ui/tutorial-targets';
import { useGuide } from '../open-guide';
import { handleExportClick, setExportChoice, useExportChoices } from './choices';

const foldingSections = [
  { section: 'documents', flag: 'docs', title: 'export.documents' },
  { section: 'multimedia', flag: 'video', title: 'export.videos' },
] as const;

interface Props {
  onChoose(): void;
}

/** The right column of the export menu. */
export function FormatList({ onChoose }: Props) {
  const { t } = useTranslation();
  const guide = useGuide((open) => open);
  const sections = useExportChoices((choices) => choices.exportSections);
  const rowsOf = (section: ExportFormat['section']) =>
    exportFormats
      .filter((format) => format.section === section && guide && (format.isShown?.(guide) ?? true))
      .map((format) => <FormatRow key={format.key} format={format} onChoose={onChoose} />);

  return (
    <div className="p-2">
      {foldingSections.map(({ section, flag, title }) => {
        const rows = rowsOf(section);
        const isOpen = sections[flag];
        return (
          rows.length > 0 && (
            <div key={section} className="mb-2 border-b border-line pb-2">
              <button
                type="button"
                className="menu-item justify-between font-semibold not-hover:bg-transparent"
                aria-expanded={isOpen}
                onClick={() => setExportChoice('exportSections', { ...sections, [flag]: !isOpen })}
              >
                {t(title)}
                <Icon name={isOpen ? 'expand_more' : 'chevron_right'} />
              </button>
              {isOpen && rows}
            </div>
          )
        );
      })}
      {rowsOf('guideFile')}
    </div>
  );
}

function FormatRow({ format, onChoose }: Props & { readonly format: ExportFormat }) {
  const { t } = useTranslation();
  const isPinned = useExportChoices((choices) => choices.pinnedExportFormat === format.key);
  const autoOpen = useExportChoices((choices) => choices.autoOpenExport);

  function startExport(options: ExportOptions) {
    const opening = format.section === 'guideFile' ? {} : { autoOpen };
    void handleExportClick(format.key, { ...opening, ...options });
  }
  function choose() {
    onChoose();
    if (format.configure) format.configure(startExport);
    else startExport({});
    if (format.key === 'pdf') advanceTutorial('COMPLETED');
  }
  return (
    <div className="group relative flex items-center">
      <button
        type="button"
        id={format.key === 'pdf' ? tutorialTargets.exportPdf : `tutorial-export-${format.key}`}
        className="menu-item pr-12"
        onClick={choose}
      >
        <Icon name={format.icon} />
        <span className="label">{format.label(t)}</span>
        {format.badge && <span className="tag tone-info">{format.badge}</span>}
      </button>
      <IconButton
        small
        icon="push_pin"
        title={t(isPinned ? 'common.unpin' : 'common.pin')}
        aria-pressed={isPinned}
        className={`absolute right-1 ${isPinned ? '' : 'opacity-0 group-focus-within:opacity-100 group-hover:opacity-100'}`}
        onClick={() => setExportChoice('pinnedExportFormat', isPinned ? '' : format.key)}
      />
    </div>
  );
}
