import { Button } from '#page/ui/controls/Button';
import { Icon } from '#page/ui/Icon';
import { Popup, usePopup } from '#page/ui/overlays/Popup';
import { useTranslation } from '#page/ui/text/translation';
import { GuideSwitch } from './GuideSwitch';

const options = ['includeIndex', 'includeHistoryInExport'] as const;

/** What exported documents hold besides the steps. */
export function GuideOptions() {
  const { t } = useTranslation();
  const popup = usePopup();
  return (
    <div>
      <Button
        {...popup.button}
        kind="quiet"
        small
        icon="settings"
        className="-ml-2 px-2 text-muted hover:text-ink aria-expanded:text-ink"
      >
        {t('stepGuide.viewGuideOptions')}
        <Icon
          name="expand_more"
          className={`transition-transform ${popup.open ? 'rotate-180' : ''}`}
        />
      </Button>
      {popup.open && (
        <Popup {...popup.panel} aria-label={t('stepGuide.viewGuideOptions')} className="menu">
          {options.map((name) => (
            <label key={name} className="menu-item justify-between gap-8">
              {t(`stepGuide.${name}`)}
              <GuideSwitch name={name} title={t(`stepGuide.${name}`)} />
            </label>
          ))}
        </Popup>
      )}
    </div>
  );
}
