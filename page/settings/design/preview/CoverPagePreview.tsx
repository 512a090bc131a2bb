/*
 * Draws a sample cover from a template: logo, title and description in a column over the
 * background that `PreviewPage` supplies. Each part is a `Region` that reports its section id when
 * clicked.
 */
import { useTranslation } from '#page/ui/text/translation';
import { PreviewPage, Region, type PagePreviewProps } from './PreviewPage';

/**
 * The logo region is narrower than the page, so it is moved as an item of the flex column. Title
 * and description span the full width and use `textAlign` instead.
 */
const LOGO_ALIGNMENT = { left: 'self-start', center: 'self-center', right: 'self-end' };

export function CoverPagePreview(props: PagePreviewProps) {
  const { t } = useTranslation();
  const { template, onClickSection } = props;
  // The logo needs both a picture and a cover that does not hide it; otherwise its region is left
  // out too.
  const { logo, coverPage: cover } = template;
  return (
    <PreviewPage {...props} page="cover" className="gap-4 p-10 pt-40">
      {logo && !cover.hideLogo && (
        <Region
          id="cover-logo"
          onClickSection={onClickSection}
          className={`mb-6 ${LOGO_ALIGNMENT[cover.logoAlignment ?? 'center']}`}
          style={{ width: `${cover.logoMaxWidth}%` }}
        >
          <img src={logo} alt="" className="w-full" />
        </Region>
      )}
      <Region
        id="cover-title"
        onClickSection={onClickSection}
        className="py-1 text-[24px] leading-tight font-bold wrap-anywhere"
        style={{ color: template.primaryColor, textAlign: cover.titleAlignment }}
      >
        {t('settings.layout.guideTitlePlaceholder')}
      </Region>
      <Region
        id="cover-description"
        onClickSection={onClickSection}
        className="py-1 text-sm text-muted"
        style={{ textAlign: cover.descriptionAlignment }}
      >
        Descripción breve de la guía...
      </Region>
    </PreviewPage>
  );
}
