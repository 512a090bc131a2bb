/** The sections of the form for the cover and for content pages. */
import type { ExportTemplate } from '#model/account/template';
import { BackgroundTemplatePicker } from '#page/drawing/backgrounds/BackgroundTemplatePicker';
import { Segment } from '#page/ui/controls/choices';
import { Slider } from '#page/ui/controls/Slider';
import { Icon } from '#page/ui/Icon';
import { useTranslation } from '#page/ui/text/translation';
import { backgroundFields } from '../background-fields';
import { editCover, editTemplate } from '../designer';
import type { LayoutTab } from '../state';
import { AlignmentControl, SwitchRow, WIDE_SEGMENT } from './controls';
import { LayoutConfigurator } from './LayoutConfigurator';
import { Section } from './Section';

interface Props {
  readonly template: ExportTemplate;
}

/**
 * The section ids are those of the regions in the cover preview, which is how `scrollToSection`
 * finds the place for a click. Each control passes `editCover` only the field it changes.
 */
export function CoverSections({ template }: Props) {
  const { t } = useTranslation();
  const { id, coverPage: cover } = template;
  // Hiding the logo removes its two controls but writes nothing except `hideLogo`, so alignment
  // and width come back as they were when it is shown again. A missing alignment counts as
  // centred, as it does in `CoverPagePreview`. The width is a percentage from 10 to 100.
  return (
    <>
      <Section id="cover-logo">
        <SwitchRow
          checked={Boolean(cover.hideLogo)}
          onChange={(hideLogo) => editCover(id, { hideLogo })}
        >
          {t('settings.layout.cover.hideLogo')}
        </SwitchRow>
        {!cover.hideLogo && (
          <>
            <AlignmentControl
              label={t('settings.layout.cover.logoAlignment')}
              value={cover.logoAlignment ?? 'center'}
              onChange={(logoAlignment) => editCover(id, { logoAlignment })}
            />
            <Slider
              label={t('settings.layout.cover.logoMaxWidth')}
              min={10}
              max={100}
              value={cover.logoMaxWidth}
              shown={`(${cover.logoMaxWidth}%)`}
              onChange={(logoMaxWidth) => editCover(id, { logoMaxWidth })}
            />
          </>
        )}
      </Section>
      <Section id="cover-title">
        <AlignmentControl
          label={t('settings.layout.cover.titleAlignment')}
          value={cover.titleAlignment}
          onChange={(titleAlignment) => editCover(id, { titleAlignment })}
        />
      </Section>
      <Section id="cover-description">
        <AlignmentControl
          label={t('settings.layout.cover.descriptionAlignment')}
          value={cover.descriptionAlignment}
          onChange={(descriptionAlignment) => editCover(id, { descriptionAlignment })}
        />
      </Section>
      <BackgroundSection template={template} page="cover" />
    </>
  );
}

/**
 * Image alignment uses `Segment` directly, because `AlignmentControl` would also offer the right
 * side. A missing value counts as left, and the preview likewise centres only on an explicit
 * `center`.
 */
export function ContentSections({ template }: Props) {
  const { t } = useTranslation();
  // Only the id is taken for the edits. The change of a slot is given as a function of the latest
  // template, so that it builds on the current state and not on the props of this render. A new
  // left slot in the footer yields `{ footer: { ...latest.footer, left: slot } }`, which carries
  // the latest right slot along.
  const { id } = template;
  return (
    <>
      <Section id="content-images" heading={t('settings.layout.content.imagesTitle')}>
        <div className={`field ${WIDE_SEGMENT}`}>
          {t('settings.layout.content.imageAlignment')}
          <Segment
            label={t('settings.layout.content.imageAlignment')}
            choices={[
              { value: 'left', label: t('settings.alignment.left') },
              { value: 'center', label: t('settings.alignment.center') },
            ]}
            value={template.contentImageAlignment ?? 'left'}
            onChange={(contentImageAlignment) => editTemplate(id, { contentImageAlignment })}
          />
          <small>{t('settings.layout.content.imageAlignmentHint')}</small>
        </div>
      </Section>
      {(['header', 'footer'] as const).map((part) => (
        <Section key={part} id={`content-${part}`} heading={t(`settings.layout.${part}`)}>
          <LayoutConfigurator
            slots={template[part]}
            onChange={(position, slot) =>
              editTemplate(id, (latest) => ({ [part]: { ...latest[part], [position]: slot } }))
            }
          />
        </Section>
      ))}
      <BackgroundSection template={template} page="content" />
    </>
  );
}

/**
 * Serves both pages. The backgrounds of both are stored in `coverPage`, so edits go through
 * `editCover` even when `page` is `content`.
 */
function BackgroundSection({ template, page }: Props & { readonly page: LayoutTab }) {
  const { t } = useTranslation();
  const { id, coverPage } = template;
  // Holds property names, not values: `fields.image` and `fields.config` say which two properties
  // of `coverPage` belong to this page. They are used below both to read and, as computed keys, to
  // write, so the two cannot drift apart.
  const fields = backgroundFields[page];
  // The title is the same for both pages, so the tag tells which one is meant. Only the content
  // page has the extra explanation in a tooltip.
  const heading = (
    <>
      {t('settings.layout.templates.backgroundImage')}
      <span className="tag font-normal">{t(`settings.layout.tabs.${page}`)}</span>
      {page === 'content' && (
        <Icon
          name="info"
          title={t('settings.layout.content.backgroundInfoTooltip')}
          className="text-[18px] text-muted"
        />
      )}
    </>
  );
  // The id becomes `cover-background` or `content-background`, the same as the region that
  // `PreviewPage` lays over its background. Removing the image writes null and leaves the config
  // alone; since the preview prefers an image, it then falls back to the drawn background, if
  // there is one.
  return (
    <Section id={`${page}-background`} heading={heading}>
      <BackgroundTemplatePicker
        image={coverPage[fields.image]}
        templateConfig={coverPage[fields.config]}
        primaryColor={template.primaryColor}
        onSelectImage={(image) => editCover(id, { [fields.image]: image })}
        onSelectTemplate={(config) => editCover(id, { [fields.config]: config })}
        onRemoveImage={() => editCover(id, { [fields.image]: null })}
      />
    </Section>
  );
}
