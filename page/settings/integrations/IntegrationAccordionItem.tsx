/*
 * Draws the frame shared by the service cards: a header that toggles, marks for state and help,
 * and a body for the children. It holds no open state itself: a click calls onToggle, and the card
 * changes when the parent passes another isOpen. The body is removed on closing, so state inside
 * the children is lost then.
 */
import { type ReactNode, useId } from 'react';
import { IconButton } from '#page/ui/controls/Button';
import type { Glyph } from '#page/ui/glyphs';
import { Icon } from '#page/ui/Icon';
import { useTranslation } from '#page/ui/text/translation';

/** What the tab gives to each of its sections. */
export interface SectionProps {
  readonly isOpen: boolean;
  readonly onToggle: () => void;
}

interface ItemProps extends SectionProps {
  readonly title: string;
  readonly subtitle: string;
  readonly icon: Glyph;
  /**
   * Shown as a check mark while the card is closed.
   */
  readonly isConfigured: boolean;
  /**
   * Without it the card has no help button.
   */
  readonly onHelp?: () => void;
  readonly children: ReactNode;
}

/** The collapsible card of one service. */
export function IntegrationAccordionItem(props: ItemProps) {
  const { title, subtitle, icon, isOpen, isConfigured, onToggle, onHelp, children } = props;
  const { t } = useTranslation();
  // Unique on the page, so the header of one card never points to the body of another.
  const bodyId = useId();
  // The arrow repeats the action of the header button. It is therefore left out of the tab order
  // and hidden from screen readers, which would otherwise meet the same control twice.
  return (
    <section className="card" aria-label={title}>
      <div className="flex items-center gap-2 pr-4">
        <button
          type="button"
          className="flex min-w-0 flex-1 cursor-pointer items-start gap-4 rounded-lg p-4 text-left -outline-offset-4"
          aria-expanded={isOpen}
          aria-controls={bodyId}
          onClick={onToggle}
        >
          <Icon name={icon} className="text-muted" />
          <span className="grid min-w-0">
            <span className="font-semibold">{title}</span>
            <span className={`text-sm text-muted ${isOpen ? '' : 'truncate'}`}>{subtitle}</span>
          </span>
        </button>
        {!isOpen && isConfigured && (
          <Icon
            name="check_circle"
            className="tone-success text-tone"
            title={t('settings.integrationConfigured')}
          />
        )}
        {onHelp && (
          <IconButton small icon="info" title="Ver tutorial de configuración" onClick={onHelp} />
        )}
        <IconButton
          small
          icon={isOpen ? 'expand_less' : 'expand_more'}
          title={title}
          tabIndex={-1}
          aria-hidden
          onClick={onToggle}
        />
      </div>
      {isOpen && (
        <div
          ref={scrollIntoView}
          id={bodyId}
          className="mx-4 grid grid-cols-1 gap-4 border-t border-line py-4"
        >
          {children}
        </div>
      )}
    </section>
  );
}

/** The last cards open below the edge of a small window. */
function scrollIntoView(body: HTMLElement | null): void {
  // React calls this with the element when the body appears and with null when it goes. As the
  // function is the same on each render, typing in a card does not scroll again. "nearest" moves
  // no further than needed, and not at all if the body is in view.
  body?.scrollIntoView({ block: 'nearest' });
}
