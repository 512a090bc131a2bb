/*
 * Lists the steps of the open guide as links in two levels, main entries with their sub-entries
 * below. `guideIndex` groups and numbers the steps; each link then finds its own title and scrolls
 * to the card of its step.
 */
import { embeddedIn } from '#model/guide/steps/embedded';
import type { NumberedStep } from '#model/guide/steps/numbering';
import { guideIndex } from '#model/guide/steps/outline';
import { isOn } from '#model/guide/switches';
import { useHub } from '#page/hub/store';
import { useTranslation } from '#page/ui/text/translation';
import { useGuide } from './open-guide';
import { cardElementId, scrollToCard } from './scrolling';

/** The table of contents, if the guide includes one. */
export function GuideIndex() {
  const { t } = useTranslation();
  // The steps are selected only while the switch is on, so undefined stands for "no index" and the
  // component renders nothing.
  const steps = useGuide((guide) => (isOn(guide, 'includeIndex') ? guide.steps : undefined));
  if (!steps) return null;
  return (
    <nav data-guide-section aria-label={t('stepGuide.index.title')} className="card p-6">
      <h2 className="mb-2 text-lg font-semibold">{t('stepGuide.index.title')}</h2>
      <ol>
        {guideIndex(steps).map((entry) => (
          <li key={entry.step.id}>
            <IndexLink entry={entry} numberWidth="min-w-7" />
            <ol className="ml-6 empty:hidden">
              {entry.subEntries.map((subEntry) => (
                <li key={subEntry.step.id}>
                  <IndexLink entry={subEntry} numberWidth="min-w-10" />
                </li>
              ))}
            </ol>
          </li>
        ))}
      </ol>
    </nav>
  );
}

interface IndexLinkProps {
  readonly entry: NumberedStep;
  /**
   * A class for the least width of the number, which lines up the titles within a level.
   * Sub-entries get a wider one.
   */
  readonly numberWidth: string;
}

function IndexLink({ entry: { step, numbering }, numberWidth }: IndexLinkProps) {
  // Set for a step that stands for another guide. Such a step is listed under that guide's title
  // instead of its own.
  const embeddedId = embeddedIn(step);
  // The title is read from the hub, so the link redraws when the embedded guide arrives or is
  // renamed. Until then, or if that title is empty, it shows "...".
  const title = useHub((hub) =>
    embeddedId ? hub.fullyLoadedGuides.get(embeddedId)?.title || '...' : step.title,
  );
  return (
    <a
      href={`#${cardElementId(step.id)}`}
      draggable={false}
      className="-mx-2 flex gap-3 rounded-sm px-2 py-1 hover:bg-ink/5 hover:text-primary"
      onClick={(event) => {
        // The browser would jump to the card and put its id into the page's address. The `href`
        // still makes this a real link, which the keyboard can reach.
        event.preventDefault();
        scrollToCard(step.id);
      }}
    >
      <span className={`flex-none text-right text-muted tabular-nums ${numberWidth}`}>
        {numbering}
      </span>{' '}
      <span dir="auto" className="min-w-0 wrap-anywhere">
        {title}
      </span>
    </a>
  );
}
