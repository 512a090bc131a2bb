import { useEffect, useRef, type ReactNode, type UIEvent } from 'react';
import { currentHub, useHub } from '#page/hub/store';
import { ScrollArea } from '#page/ui/ScrollArea';
import { topErrorsHeight } from '../errors/room';
import { isVisibleAfterScroll, setHeaderVisible } from './visibility';

/**
 * Where the open guide scrolls, which hides and shows the header. The area grows into the header's place, and pads its
 * content by as much: the text stays where it is, and so does the end of the scroll range.
 */
export function EditorScrollArea({ children }: { readonly children: ReactNode }) {
  const isHeaderVisible = useHub((hub) => hub.isHeaderVisible);
  const lastScrollTop = useRef(0);
  const lastErrorsHeight = useRef(topErrorsHeight());
  useEffect(() => () => setHeaderVisible(true), []);

  function handleScroll({ currentTarget: area }: UIEvent) {
    const { view, isHeaderVisible: wasVisible } = currentHub();
    if (view !== 'viewer') return setHeaderVisible(true);
    // Only the user's own scrolling concerns the header.
    if (topErrorsHeight() === lastErrorsHeight.current)
      setHeaderVisible(isVisibleAfterScroll(wasVisible, lastScrollTop.current, area));
    lastErrorsHeight.current = topErrorsHeight();
    lastScrollTop.current = area.scrollTop;
  }
  return (
    // The editor's floating buttons are placed in this frame.
    <div className="relative flex min-h-0 flex-1 flex-col">
      {/* What is scrolled to, such as the caret, stays clear of the toolbars, also while the header pushes them down. */}
      <ScrollArea
        className={`[scrollbar-gutter:stable_both-edges] ${isHeaderVisible ? 'scroll-pt-28 transition-[scroll-padding] transition-discrete delay-500 duration-0' : 'scroll-pt-44'}`}
        onScroll={handleScroll}
      >
        {/* Padding, since scroll anchoring would take a changing height for a scroll and hide the header again. */}
        <div
          className={`grid min-h-[calc(100%+var(--top-errors-height,0px))] grid-cols-1 transition-[padding] duration-300 ${isHeaderVisible ? '' : 'pt-16'}`}
        >
          {children}
        </div>
      </ScrollArea>
    </div>
  );
}
