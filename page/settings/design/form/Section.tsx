import { useEffect, useRef, type ReactNode } from 'react';
import type { PreviewRegionId } from '../preview/PreviewPage';
import { useDesigner, type SectionId } from '../state';

const HIGHLIGHT_MS = 2000;

/** Brings the section that controls a region of the preview into view, and tints it for a moment. */
export function scrollToSection(region: PreviewRegionId): void {
  // Both slots of the header, and of the footer, share a section.
  const highlight = { section: region.replace(/-(left|right)$/, '') as SectionId };
  useDesigner.setState({ highlight, layoutTab: region.startsWith('cover-') ? 'cover' : 'content' });
  setTimeout(() => {
    if (useDesigner.getState().highlight === highlight)
      useDesigner.setState({ highlight: undefined });
  }, HIGHLIGHT_MS);
}

interface SectionProps {
  readonly id: SectionId;
  readonly heading?: ReactNode;
  readonly children: ReactNode;
}

export function Section({ id, heading, children }: SectionProps) {
  const element = useRef<HTMLElement>(null);
  const highlight = useDesigner((state) =>
    state.highlight?.section === id ? state.highlight : undefined,
  );
  useEffect(() => {
    if (highlight) element.current?.scrollIntoView({ behavior: 'smooth', block: 'center' });
  }, [highlight]);
  return (
    <section
      ref={element}
      id={id}
      className={`-mx-3 grid grid-cols-1 gap-3 rounded-lg p-3 transition-colors duration-500 ${highlight ? 'bg-primary-soft' : ''}`}
    >
      {heading && <h3 className="flex items-center gap-2 font-semibold">{heading}</h3>}
      {children}
    </section>
  );
}
