/** A mock-up of a document's cover and first page. It is paper, so its colours do not follow the theme. */
import { type CSSProperties, type ReactNode, useEffect, useMemo, useState } from 'react';
import {
  type BackgroundTemplateConfig,
  DEFAULT_LAYOUT_SETTINGS,
  type LayoutContentSlot,
} from '#model/account/layout';
import type { ExportTemplate } from '#model/account/template';
import { type Guide, type GuideStep, stepPicture } from '#model/guide/guide';
import { renderTemplateConfig } from '#page/drawing/backgrounds/render';
import { urlOf } from '#page/drawing/blob-url';
import { completeLayout, findTemplate } from '#page/export/template-values';
import { useSession } from '#page/session/session';
import { Segment } from '#page/ui/controls/choices';
import { Dialog } from '#page/ui/overlays/Dialog';
import { plainText } from '#page/ui/text/plain-text';
import { useTranslation } from '#page/ui/text/translation';
import { useGuide } from '../open-guide';
import { useExportChoices } from './choices';

export type PreviewMode = 'cover' | 'content';

/**
 * Also used by TemplateChoice, so that a template without a colour looks the same in its list and
 * in the preview.
 */
export const FALLBACK_TEMPLATE_COLOR = '#dc2626';
const COVER_TEXT_LENGTH = 200;
const STEP_TEXT_LENGTH = 100;
const STEPS_PER_PAGE = 2;
/**
 * The logo width is a percentage: CoverPage writes it as a CSS maxWidth, so 60 becomes '60%'.
 */
const PREVIEW_DEFAULTS = {
  ...DEFAULT_LAYOUT_SETTINGS,
  coverPage: { ...DEFAULT_LAYOUT_SETTINGS.coverPage, logoMaxWidth: 60 },
};
/**
 * Translates the stored alignment into a value for alignSelf, which moves the logo sideways
 * because the cover's content is a flex column.
 */
const FLEX_ALIGNMENT = { left: 'flex-start', center: 'center', right: 'flex-end' };

interface Props {
  readonly mode: PreviewMode;
  onModeChange(mode: PreviewMode): void;
  onClose(): void;
}

interface PageProps {
  readonly guide: Guide;
  readonly template: ExportTemplate;
  readonly color: string;
}

export function TemplatePreview({ mode, onModeChange, onClose }: Props) {
  const { t } = useTranslation();
  // Selects the whole guide, so the mock-up follows edits to it. Without a guide or a template the
  // dialog still opens, but shows only the mode switch.
  const guide = useGuide((open) => open);
  const templateId = useExportChoices((choices) => choices.exportTemplateId);
  const stored = useSession((session) => findTemplate(session, templateId));
  // Keeps the same object between renders while the stored template is unchanged. That matters
  // further down, where useGeneratedBackground compares its config by identity and would draw
  // again for an equal but new one.
  const template = useMemo(
    () => stored && { ...stored, ...completeLayout(stored, PREVIEW_DEFAULTS) },
    [stored],
  );
  // The two pages are different components, so switching the mode mounts a new Sheet, which starts
  // without a drawn background.
  const Page = mode === 'cover' ? CoverPage : ContentPage;
  return (
    <Dialog title={t('export.preview.title')} className="max-w-lg" onClose={onClose}>
      <div className="grid justify-items-center gap-4">
        <Segment
          label={t('export.preview.title')}
          value={mode}
          onChange={onModeChange}
          choices={[
            { value: 'cover', label: t('export.preview.cover') },
            { value: 'content', label: t('export.preview.content') },
          ]}
        />
        {guide && template && (
          <Page
            guide={guide}
            template={template}
            color={template.primaryColor || FALLBACK_TEMPLATE_COLOR}
          />
        )}
      </div>
    </Dialog>
  );
}

interface SheetProps {
  readonly image: string | null;
  readonly config: BackgroundTemplateConfig | null | undefined;
  readonly children: ReactNode;
}

function Sheet({ image, config, children }: SheetProps) {
  // A stored image wins over a generated background. Passing undefined in that case keeps the hook
  // from drawing a picture that would not be shown; an empty or null image counts as none.
  const generated = useGeneratedBackground(image ? undefined : config);
  const background = image || generated;
  return (
    <div className="relative aspect-[595/842] w-[400px] overflow-hidden border border-line bg-[#fff] text-[#4b5563]">
      {background && <img src={background} alt="" className="absolute size-full object-cover" />}
      <div className="absolute inset-0 flex flex-col gap-4 p-8">{children}</div>
    </div>
  );
}

function useGeneratedBackground(config: SheetProps['config']): string | undefined {
  // The picture is kept together with the config it was drawn from, so that the two can be matched
  // when rendering.
  const [drawn, setDrawn] = useState<{ config: BackgroundTemplateConfig; picture: Blob }>();
  // Drawing is asynchronous, so the sheet appears on plain white first. If it fails, the error is
  // only logged and the sheet stays without a background.
  useEffect(() => {
    if (!config) return;
    renderTemplateConfig(config).then(
      (picture) => setDrawn({ config, picture }),
      (error) => console.warn('[TemplatePreview] The background could not be drawn:', error),
    );
  }, [config]);
  // When the config changes from A to B, the held picture still belongs to A. The comparison hides
  // it, so A's background never appears under B's settings; with no config the result is undefined
  // as well.
  return drawn && drawn.config === config ? urlOf(drawn.picture) : undefined;
}

/**
 * Lays out logo, title and description, centred vertically by my-auto. A logo needs both a stored
 * image and hideLogo unset, and is centred when no alignment is given. The description is cut at
 * COVER_TEXT_LENGTH without an ellipsis, unlike the step texts.
 */
function CoverPage({ guide, template: { coverPage: cover, logo }, color }: PageProps) {
  return (
    <Sheet image={cover.backgroundImage} config={cover.backgroundTemplateConfig}>
      <div className="my-auto flex flex-col gap-4 wrap-anywhere">
        {logo && !cover.hideLogo && (
          <img
            src={logo}
            alt=""
            className="mb-4 max-h-[180px] object-contain"
            style={{
              maxWidth: `${cover.logoMaxWidth}%`,
              alignSelf: FLEX_ALIGNMENT[cover.logoAlignment ?? 'center'],
            }}
          />
        )}
        <p className="text-2xl font-semibold" style={{ color, textAlign: cover.titleAlignment }}>
          {guide.title || 'Título de Guía'}
        </p>
        <p className="text-sm" style={{ textAlign: cover.descriptionAlignment }}>
          {cut(plainText(guide.description), COVER_TEXT_LENGTH)}
        </p>
      </div>
    </Sheet>
  );
}

function ContentPage(props: PageProps) {
  const { t } = useTranslation();
  const { guide, template } = props;
  const { coverPage: cover, header } = template;
  // Three steps at two a page give ceil(1.5) = 2 pages. A guide without steps would give 0, so the
  // maximum keeps the footer at "1 of 1".
  const pageCount = Math.max(1, Math.ceil(guide.steps.length / STEPS_PER_PAGE));
  return (
    <Sheet image={cover.contentBackgroundImage} config={cover.contentBackgroundTemplateConfig}>
      <div className="flex min-h-8 items-center justify-between gap-4 border-b border-[#d3d3d3] pb-2 text-xs">
        <HeaderSlot {...props} slot={header.left} />
        <HeaderSlot {...props} slot={header.right} />
      </div>
      <div className="flex min-h-0 flex-1 flex-col gap-4">
        {guide.steps.slice(0, STEPS_PER_PAGE).map((step, index) => (
          <StepSample key={step.id} {...props} step={step} number={index + 1} />
        ))}
      </div>
      <div className="flex justify-between border-t border-[#d3d3d3] pt-2 text-xs">
        <span>{today()}</span>
        <span>{`${t('export.page')} 1 ${t('export.of')} ${pageCount}`}</span>
      </div>
    </Sheet>
  );
}

/**
 * Renders one side of the page header. Where there is nothing to show, such as a missing logo or
 * another slot type, it returns an empty span: the header spreads its children with
 * justify-between, and a lone right slot would otherwise move to the left.
 */
function HeaderSlot({
  guide,
  template,
  color,
  slot,
}: PageProps & { readonly slot: LayoutContentSlot }) {
  const { t } = useTranslation();
  // Font sizes are scaled down for the small sheet: 20 becomes 12 pixels. A size of 0 becomes
  // undefined, so the header's own text size applies. The style argument is spread last and
  // overrides both values.
  const text = (content: string | undefined, style?: CSSProperties) => (
    <span
      className="truncate"
      style={{ color: slot.color, fontSize: slot.fontSize * 0.6 || undefined, ...style }}
    >
      {content}
    </span>
  );
  switch (slot.type) {
    case 'logo':
      return template.logo ? <img src={template.logo} alt="" className="h-6" /> : <span />;
    case 'guideTitle':
      // The title is scaled less than other slots and never below 13 pixels when it has a size: 20
      // gives 16, while 10 would give 8 and is raised to 13. Its colour falls back to the
      // template's.
      return text(guide.title || 'Título', {
        color: slot.color || color,
        fontSize: slot.fontSize ? Math.max(slot.fontSize * 0.8, 13) : undefined,
      });
    case 'text':
      return text(slot.value);
    case 'currentDate':
      return text(today());
    case 'pageNumber':
      return text(`${t('export.page')} 1`);
    default:
      return <span />;
  }
}

interface StepProps extends PageProps {
  readonly step: GuideStep;
  readonly number: number;
}

function StepSample({ guide, template, color, step, number }: StepProps) {
  // The markup is decoded before the cut, so '&amp;' counts as one character and cannot be split
  // in the middle. An empty result leaves out the paragraph.
  const description = cut(plainText(step.description), STEP_TEXT_LENGTH, '...');
  const picture = stepPicture(guide, step);
  return (
    <div className="flex flex-col gap-1">
      <p className="truncate text-sm font-semibold" style={{ color }}>
        {number}. {step.title || `Paso ${number}`}
      </p>
      {description && <p className="line-clamp-2 text-xs wrap-anywhere">{description}</p>}
      {picture && (
        <img
          src={urlOf(picture)}
          alt=""
          className={`h-[96px] w-[160px] border border-[#ddd] object-cover object-top ${template.contentImageAlignment === 'center' ? 'self-center' : ''}`}
        />
      )}
    </div>
  );
}

/** Counts whole characters, so that no emoji is cut in half. */
function cut(text: string, length: number, ellipsis = ''): string {
  // Array.from splits by code point, so a surrogate pair is one entry where text.length counts
  // two. With length 100, a text of 100 characters returns unchanged and one of 101 keeps the
  // first 100 plus the ellipsis.
  const characters = Array.from(text);
  return characters.length > length ? characters.slice(0, length).join('') + ellipsis : text;
}

function today(): string {
  // Formats in the locale of the running environment, not in the chosen export language.
  return new Date().toLocaleDateString();
}
