import { Icon } from '#page/ui/Icon';
import { useTranslation } from '#page/ui/text/translation';
import type { DropHint } from './use-drag-and-drop';

export function DropIndicator({ hint }: { readonly hint: DropHint }) {
  const { t } = useTranslation();
  if (hint !== 'files') {
    return (
      <div
        className="pointer-events-none absolute w-0.5 animate-pulse bg-primary"
        style={{ left: hint.x, top: hint.y, height: hint.height }}
      />
    );
  }
  return (
    <div className="pointer-events-none absolute inset-0 z-2 grid place-content-center justify-items-center gap-2 rounded-md border-2 border-dashed border-primary bg-primary-soft/85 font-semibold text-primary backdrop-blur-xs">
      <Icon name="cloud_upload" className="text-[40px]" />
      {t('richTextEditor.dropImageHere')}
    </div>
  );
}
