import { createContext, type ReactNode, use } from 'react';
import type { LibraryFilter } from '#page/hub/state';
import { useHub } from '#page/hub/store';
import { IconButton } from '#page/ui/controls/Button';
import type { Glyph } from '#page/ui/glyphs';
import { useGuideDrop } from '../drag';
import { showFilter } from '../state';

/** Closes the drop-down that holds the entries while the sidebar is hidden. */
export const CloseNavigation = createContext<() => void>(() => undefined);

export interface EntryLook {
  readonly isActive: boolean;
  /** A guide is dragged over it, or has just arrived. */
  readonly isReceiving: boolean;
}

interface NavEntryProps {
  readonly filter: LibraryFilter;
  readonly label: string;
  readonly count: number | undefined;
  icon(look: EntryLook): ReactNode;
  readonly onDropGuide?: (guideId: string) => void;
  /** The classes while a guide is dragged over it. */
  readonly dropClassName?: string;
  /** The classes while it is active, in place of the primary colour. */
  readonly activeClassName?: string;
  readonly isPulsing?: boolean;
  /** A button that takes the place of the count under the pointer. */
  readonly action?: { readonly icon: Glyph; readonly title: string; run(): void };
}

/** One filter of the library, with the number of its guides. */
export function NavEntry({
  filter,
  label,
  count,
  icon,
  onDropGuide,
  dropClassName = 'bg-warning-soft ring-warning',
  activeClassName = '',
  isPulsing = false,
  action,
}: NavEntryProps) {
  const closeNavigation = use(CloseNavigation);
  const isActive = useHub(
    ({ libraryActiveFilter: active }) => active.type === filter.type && active.id === filter.id,
  );
  const { isOver, handlers } = useGuideDrop(onDropGuide);
  const dropLook = `ring-2 ring-inset ${isActive ? 'ring-ink' : dropClassName}`;
  const hiddenByAction = action ? 'group-hover:opacity-0 group-has-focus-visible:opacity-0' : '';

  function choose(run: () => void) {
    closeNavigation();
    run();
  }
  return (
    <div className={`group relative ${isPulsing ? 'animate-receive' : ''}`} {...handlers}>
      <button
        type="button"
        aria-current={isActive ? 'page' : undefined}
        className={`menu-item -outline-offset-2 ${isOver ? dropLook : ''} ${isActive ? activeClassName : ''}`}
        onClick={() => choose(() => showFilter(filter))}
      >
        {icon({ isActive, isReceiving: isOver || isPulsing })}
        <span dir="auto" className="truncate" title={label}>
          {label}
        </span>
        <span className={`count min-w-4 flex-none text-right ${hiddenByAction}`}>{count}</span>
      </button>
      {action && (
        <IconButton
          small
          icon={action.icon}
          title={action.title}
          className={`absolute top-0.5 right-0.5 opacity-0 group-hover:opacity-100 group-has-focus-visible:opacity-100 ${isActive ? 'text-on-primary' : ''}`}
          onClick={() => choose(action.run)}
        />
      )}
    </div>
  );
}
