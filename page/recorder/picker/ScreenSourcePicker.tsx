/*
 * Runs the dialog in which a source is picked: it fetches the listing, holds the search text and
 * capture options, and reports the choice together with those options. A listing that is still
 * undefined shows a spinner; after that its status decides between the permission panel, an error
 * text and the source sections, and `refresh` goes back to the start of that path. A quick
 * screenshot leaves out the options column, hints and tips.
 */
import { useEffect, useId, useState } from 'react';
import type { CaptureOptions, ScreenSource } from '#model/capture/records';
import { IconButton } from '#page/ui/controls/Button';
import { Spinner } from '#page/ui/Loader';
import { Empty } from '#page/ui/notices';
import { Modal } from '#page/ui/overlays/Dialog';
import { useTranslation } from '#page/ui/text/translation';
import { OptionsColumn } from './OptionsColumn';
import { PermissionPanel } from './PermissionPanel';
import { listSources, type Listing } from './sources';
import { SourceSections } from './SourceSections';
import { TipsCarousel } from './TipsCarousel';
import { useCaptureOptions } from './use-capture-options';

interface ScreenSourcePickerProps {
  /** The picker closes afterwards. */
  onSelect(source: ScreenSource, options: CaptureOptions): void;
  onClose(): void;
  /** Offers only the sources: no options, devices or tips. */
  readonly isQuickScreenshot?: boolean;
}

/** Lets the user choose a screen or window, and how it is recorded. */
export function ScreenSourcePicker({
  onSelect,
  onClose,
  isQuickScreenshot = false,
}: ScreenSourcePickerProps) {
  const { t } = useTranslation();
  const titleId = useId();
  const [listing, setListing] = useState<Listing>();
  const [hasDeviceError, setDeviceError] = useState(false);
  // Kept here and not in SourceSections, which is unmounted while a refresh shows the spinner; the
  // search text survives that.
  const [query, setQuery] = useState('');
  const capture = useCaptureOptions(!isQuickScreenshot, () => setDeviceError(true));
  // The empty dependency list fetches once per mount. `void` makes the effect return undefined,
  // since React would take a returned promise for a cleanup function.
  useEffect(() => void listSources().then(setListing), []);

  function refresh() {
    setListing(undefined);
    setDeviceError(false);
    void listSources().then(setListing);
  }
  // The options are those of the moment of the click, and they are handed over before the picker
  // closes.
  function select(source: ScreenSource) {
    onSelect(source, capture.options);
    onClose();
  }
  function renderError(message: string) {
    return (
      <Empty icon="error" title={t('common.error')} className="m-auto border-0">
        <p role="alert" className="wrap-anywhere">
          {message}
        </p>
      </Empty>
    );
  }
  // The order of the checks counts: the listing must exist before its status is read, and a device
  // error is shown only once the sources themselves were listed.
  function renderListing() {
    if (!listing)
      return (
        <div role="status" aria-label={t('app.loader.loading')} className="m-auto">
          <Spinner />
        </div>
      );
    if (listing.status === 'denied')
      return (
        <PermissionPanel terminalHoldsRights={listing.terminalHoldsRights} onRetry={refresh} />
      );
    if (listing.status === 'failed') return renderError(listing.message);
    if (hasDeviceError) return renderError(t('screenPicker.error.listDevices'));
    return (
      <SourceSections
        sources={listing.sources}
        query={query}
        showsHints={!isQuickScreenshot}
        captureActiveWindow={capture.options.captureActiveWindow}
        onQueryChange={setQuery}
        onSelect={select}
      />
    );
  }
  // A click on the backdrop is ignored; other ways of dismissing the dialog close it.
  return (
    <Modal
      aria-labelledby={titleId}
      className="flex h-full max-h-[860px] max-w-[1240px] flex-col overflow-hidden p-0"
      onClose={(by) => by !== 'backdrop' && onClose()}
    >
      <header className="flex items-center gap-1 border-b py-3 pr-4 pl-6">
        <h2 id={titleId} className="min-w-0 flex-1 truncate text-xl font-semibold">
          {t('screenPicker.title')}
        </h2>
        <IconButton icon="refresh" title={t('screenPicker.refresh')} onClick={refresh} />
        <IconButton icon="close" title={t('common.close')} onClick={onClose} />
      </header>
      <div className="flex min-h-0 flex-1">
        {!isQuickScreenshot && <OptionsColumn capture={capture} />}
        <div className="@container flex min-w-0 flex-1 flex-col gap-6 overflow-y-auto p-6">
          {renderListing()}
        </div>
      </div>
      {!isQuickScreenshot && <TipsCarousel />}
    </Modal>
  );
}
