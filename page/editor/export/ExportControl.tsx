import { useEffect, useState } from 'react';
import { findExportFormat } from '#page/export/formats';
import { advanceTutorial } from '#page/hub/tutorial';
import { Button } from '#page/ui/controls/Button';
import { Popup, usePopup } from '#page/ui/overlays/Popup';
import { useTranslation } from '#page/ui/text/translation';
import { tutorialTargets } from '#page/ui/tutorial-targets';
import { useGuide } from '../open-guide';
import { handleExportClick, loadExportChoices, setExportChoice, useExportChoices } from './choices';
import { FormatList } from './FormatList';
import { LanguageChoice } from './LanguageChoice';
import { SaveOptions } from './SaveOptions';
import { TemplateChoice } from './TemplateChoice';
import { type PreviewMode, TemplatePreview } from './TemplatePreview';

/** The toolbar's export button with its menu. A pinned format makes it a split button. */
export function ExportControl() {
  const { t } = useTranslation();
  const popup = usePopup();
  const pinned = useExportChoices((choices) => choices.pinnedExportFormat);
  const [isPreviewOpen, setPreviewOpen] = useState(false);
  const [previewMode, setPreviewMode] = useState<PreviewMode>('content');
  const guideId = useGuide((guide) => guide.id);
  const guideLanguage = useGuide((guide) => guide.language);

  useEffect(loadExportChoices, []);
  useEffect(() => {
    if (guideId && guideLanguage) setExportChoice('exportLanguage', guideLanguage);
  }, [guideId, guideLanguage]);

  function toggleMenu() {
    popup.button.onClick();
    advanceTutorial('EXPORT_PDF');
  }
  return (
    <>
      <div className="flex gap-px">
        {pinned && <PinnedButton formatKey={pinned} />}
        {/* One element in both forms, or the open menu would lose its anchor when a format is pinned. */}
        <Button
          {...popup.button}
          id={tutorialTargets.exportMenu}
          kind="primary"
          small
          icon={pinned ? 'expand_more' : 'file_download'}
          aria-label={t('common.export')}
          className={pinned ? 'rounded-l-none px-1' : ''}
          onClick={toggleMenu}
        >
          {!pinned && t('common.export')}
        </Button>
      </div>
      {popup.open && (
        <Popup
          {...popup.panel}
          place="below-end"
          aria-label={t('common.export')}
          className="menu grid w-[43rem] grid-cols-2 p-0"
        >
          <div className="flex flex-col gap-4 border-r border-line p-4">
            <LanguageChoice />
            <TemplateChoice onPreview={() => setPreviewOpen(true)} />
            <SaveOptions />
          </div>
          <FormatList onChoose={popup.close} />
        </Popup>
      )}
      {isPreviewOpen && (
        <TemplatePreview
          mode={previewMode}
          onModeChange={setPreviewMode}
          onClose={() => setPreviewOpen(false)}
        />
      )}
    </>
  );
}

function PinnedButton({ formatKey }: { readonly formatKey: string }) {
  const { t } = useTranslation();
  const autoOpen = useExportChoices((choices) => choices.autoOpenExport);
  const format = findExportFormat(formatKey);
  const label = format?.label(t) ?? t('common.export');
  function startExport() {
    void handleExportClick(formatKey, { autoOpen });
    if (formatKey === 'pdf') advanceTutorial('COMPLETED');
  }
  return (
    <Button
      kind="primary"
      small
      icon={format?.icon ?? 'file_download'}
      title={label}
      className="rounded-r-none"
      onClick={startExport}
    >
      {label}
    </Button>
  );
}
