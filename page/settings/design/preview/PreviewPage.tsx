/** What both preview pages are made of. They are paper, so they stay light in the dark theme. */
import type { CSSProperties, ReactNode } from 'react';
import type { ExportTemplate } from '#model/account/template';
import { BackgroundCanvas } from '#page/drawing/backgrounds/BackgroundCanvas';
import { PAGE_SIZE } from '#page/drawing/backgrounds/render';
import { backgroundFields } from '../background-fields';
import type { LayoutTab, SectionId } from '../state';

/** A4 at one pixel per point. */
export const PREVIEW_SIZE = { width: PAGE_SIZE.width / 2, height: PAGE_SIZE.height / 2 };

export type PreviewRegionId =
  | Exclude<SectionId, 'content-header' | 'content-footer'>
  | `content-${'header' | 'footer'}-${'left' | 'right'}`;

export interface PagePreviewProps {
  readonly template: ExportTemplate;
  /** Without it the page has no highlights and reports no clicks. */
  onClickSection?(id: PreviewRegionId): void;
}

interface RegionProps extends Pick<PagePreviewProps, 'onClickSection'> {
  readonly id: PreviewRegionId;
  readonly className?: string;
  readonly style?: CSSProperties;
  readonly children?: ReactNode;
}

/** A shortcut for the mouse to a section of the form, which the keyboard reaches directly. */
export function Region({ id, onClickSection, className = '', ...rest }: RegionProps) {
  const highlight = 'pointer-events-auto cursor-pointer ring-info ring-inset hover:ring-2';
  return (
    <div
      {...rest}
      role="none"
      data-region={id}
      className={`${className} ${onClickSection ? highlight : ''}`}
      onClick={() => onClickSection?.(id)}
    />
  );
}

interface PreviewPageProps extends PagePreviewProps {
  readonly page: LayoutTab;
  readonly className: string;
  readonly children: ReactNode;
}

/** The content lies over the background as its sibling, so that a click reaches only one of the two. */
export function PreviewPage({
  template,
  onClickSection,
  page,
  className,
  children,
}: PreviewPageProps) {
  const image = template.coverPage[backgroundFields[page].image];
  const config = template.coverPage[backgroundFields[page].config];
  const fontFamily = `${JSON.stringify(template.fontFamily || 'Arial')}, sans-serif`;
  return (
    <div className="light relative bg-white shadow-md" style={{ ...PREVIEW_SIZE, fontFamily }}>
      {image && <img src={image} alt="" className="absolute size-full object-cover" />}
      {!image && config && <BackgroundCanvas {...config} {...PREVIEW_SIZE} className="absolute" />}
      <Region
        id={`${page}-background`}
        onClickSection={onClickSection}
        className="absolute inset-0"
      />
      <div
        className={`pointer-events-none absolute inset-0 flex flex-col overflow-hidden ${className}`}
      >
        {children}
      </div>
    </div>
  );
}
