/*
 * Offers the cover and the content page as the two tabs of the preview; the caller holds the
 * chosen value and gets each change through onChange.
 */
import { Segment } from '#page/ui/controls/choices';
import { useTranslation } from '#page/ui/text/translation';
import type { LayoutTab } from './state';

interface LayoutTabSwitchProps {
  readonly value: LayoutTab;
  onChange(tab: LayoutTab): void;
}

export function LayoutTabSwitch(props: LayoutTabSwitchProps) {
  const { t } = useTranslation();
  return (
    <Segment
      {...props}
      label={t('settings.layout.preview')}
      choices={[
        { value: 'cover', label: t('settings.layout.tabs.cover') },
        { value: 'content', label: t('settings.layout.tabs.content') },
      ]}
    />
  );
}
