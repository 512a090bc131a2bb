/*
 * Draws a sample content page from a template: a header row, two mock steps and a footer row, laid
 * over the background by `PreviewPage`. The template comes down through the props, and a click on
 * a region goes back up through `onClickSection` with the id of that region. No state is kept
 * here, so an edit appears as soon as a new template is passed in.
 */
import type { Translate } from '#locales/translate';
import { defaultLayoutContentStyle, type LayoutContentSlot } from '#model/account/layout';
import { Icon } from '#page/ui/Icon';
import { useTranslation } from '#page/ui/text/translation';
import { PreviewPage, Region, type PagePreviewProps } from './PreviewPage';

/**
 * Gives a slot without content a line of normal height. An ordinary space would collapse, and the
 * region would have almost no height left to click.
 */
const NO_BREAK_SPACE = '\u00a0';

/**
 * `PreviewPage` switches pointer events off for its content layer. The wrapper around the steps
 * switches them on again, so a click in the gaps between them does not fall through to the
 * background.
 */
export function ContentPagePreview(props: PagePreviewProps) {
  return (
    <PreviewPage {...props} page="content" className="gap-6 p-10">
      <SlotRow {...props} part="header" />
      <div className="pointer-events-auto flex flex-1 flex-col gap-8 opacity-85">
        <MockStep {...props} number={1} />
        <MockStep {...props} number={2} />
      </div>
      <SlotRow {...props} part="footer" />
    </PreviewPage>
  );
}

function SlotRow({
  template,
  onClickSection,
  part,
}: PagePreviewProps & { readonly part: 'header' | 'footer' }) {
  const line = part === 'header' ? 'border-b' : 'border-t';
  // The rule between the row and the steps gives way to a background image. A drawn background
  // keeps it.
  const hasLine = !template.coverPage.contentBackgroundImage;
  return (
    <div className={`pointer-events-auto flex justify-between py-2 ${hasLine ? line : ''}`}>
      {(['left', 'right'] as const).map((side) => (
        <Region
          key={side}
          id={`content-${part}-${side}`}
          onClickSection={onClickSection}
          className="grid w-1/3 grid-cols-1 items-center"
          style={{ textAlign: side }}
        >
          <PreviewContent slot={template[part][side]} logo={template.logo} />
        </Region>
      ))}
    </div>
  );
}

interface PreviewContentProps {
  readonly slot: LayoutContentSlot;
  readonly logo: string | null;
}

function PreviewContent({ slot, logo }: PreviewContentProps) {
  const { t } = useTranslation();
  // `||` instead of `??`, so that a size of 0 also falls back to the default; the same goes for an
  // empty colour below.
  const fontSize = `${slot.fontSize || defaultLayoutContentStyle.fontSize}pt`;
  const color = slot.color || defaultLayoutContentStyle.color;
  // A logo has a size limit of its own and ignores the font size and colour of the slot. Without a
  // logo the paragraph stays empty.
  if (slot.type === 'logo')
    return (
      <p>{logo && <img src={logo} alt="" className="inline h-6 max-w-20 object-contain" />}</p>
    );
  return (
    <p className="truncate leading-normal" style={{ fontSize, color }}>
      {slotText(slot, t)}
    </p>
  );
}

/**
 * Returns sample content: the page number is formatted with 1 and 5, and the date follows the
 * locale of the browser. `empty` ends in the default branch, while `logo` is handled by the caller
 * beforehand.
 */
function slotText(slot: LayoutContentSlot, t: Translate): string | undefined {
  switch (slot.type) {
    case 'text':
      return slot.value;
    case 'pageNumber':
      return t('settings.layout.pageNumberFormat', 1, 5);
    case 'guideTitle':
      return t('settings.layout.guideTitlePlaceholder');
    case 'currentDate':
      return new Date().toLocaleDateString();
    default:
      return NO_BREAK_SPACE;
  }
}

function MockStep({
  template,
  onClickSection,
  number,
}: PagePreviewProps & { readonly number: number }) {
  // Both steps use the region id `content-images`, so either image leads to the same section of
  // the form.
  const isCentered = template.contentImageAlignment === 'center';
  return (
    <div className="grid gap-2">
      <div className="flex items-center gap-2">
        <span className="text-[20px] font-bold" style={{ color: template.primaryColor }}>
          {number}.
        </span>
        <span className="h-4 w-1/2 rounded-sm bg-ink/25" />
      </div>
      <span className="h-2 rounded-sm bg-ink/15" />
      <span className="h-2 w-5/6 rounded-sm bg-ink/15" />
      <Region
        id="content-images"
        onClickSection={onClickSection}
        className={`mt-2 grid h-40 w-[70%] place-items-center rounded-md border border-dashed border-control bg-subtle text-muted ${isCentered ? 'justify-self-center' : ''}`}
      >
        <Icon name="image" />
      </Region>
    </div>
  );
}
