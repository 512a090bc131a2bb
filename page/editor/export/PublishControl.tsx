/*
 * Renders a menu of export formats from two sections, filtered by what the user's settings allow.
 * Picking an entry hands its key to handleExportClick, which adds the stored language and template
 * before it dispatches the export. Targets draws the rows for both groups.
 */
import { type ExportFormat, exportFormats } from '#page/export/formats';
import { useHub } from '#page/hub/store';
import { useSession } from '#page/session/session';
import { Button } from '#page/ui/controls/Button';
import { Menu, MenuItem } from '#page/ui/overlays/Menu';
import { useTranslation } from '#page/ui/text/translation';
import { useIsReading } from '../read-aloud/playback';
import { handleExportClick } from './choices';

/** The toolbar's publish button. Its menu lists the knowledge base, then the integrations. */
export function PublishControl() {
  const { t } = useTranslation();
  const user = useSession((session) => session.userSettings);
  const isReading = useIsReading();
  // The text label is dropped while steps are selected or a guide is read aloud; the aria-label
  // keeps the button's name in both states.
  const isCompact = useHub((hub) => hub.selectedStepIds.length > 0) || isReading;
  // A format without isOffered yields undefined, which ?? turns into true; an explicit false stays
  // false.
  const offered = exportFormats.filter((format) => format.isOffered?.(user) ?? true);
  const own = offered.filter((format) => format.section === 'knowledgeBase');
  const integrations = offered.filter((format) => format.section === 'publish');
  // Without a target the button would open an empty menu, so nothing is rendered.
  if (own.length + integrations.length === 0) return null;

  return (
    <Menu
      end
      className="min-w-56"
      button={(props) => (
        <Button {...props} small icon="publish" aria-label={t('common.publish')}>
          {!isCompact && t('common.publish')}
        </Button>
      )}
    >
      <Targets targets={own} />
      {integrations.length > 0 && (
        <>
          {own.length > 0 && <hr />}
          <p className="px-3 py-1 text-xs font-semibold text-muted">
            {t('publishMenu.integrations')}
          </p>
          <Targets targets={integrations} />
        </>
      )}
    </Menu>
  );
}

function Targets({ targets }: { readonly targets: readonly ExportFormat[] }) {
  const { t } = useTranslation();
  return targets.map((target) => (
    <MenuItem
      key={target.key}
      icon={target.icon}
      title={target.tooltip?.(t)}
      onSelect={() => void handleExportClick(target.key)}
    >
      {target.label(t)}
    </MenuItem>
  ));
}
