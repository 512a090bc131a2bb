import { Icon } from '#page/ui/Icon';
import { useTranslation } from '#page/ui/text/translation';

export function ReadOnlyNotice() {
  const { t } = useTranslation();
  return (
    <p className="flex min-w-0 items-center gap-2 px-2 text-sm text-muted">
      <Icon name="info" className="text-[20px] text-info" />
      <span className="truncate">{t('cloudViewer.info')}</span>
    </p>
  );
}
