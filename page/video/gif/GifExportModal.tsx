/*
 * Leads through a GIF export in one dialog: options, a running generation, then the preview of the
 * file. `view` decides which of them shows and carries the run or the file that belongs to it. A
 * submit starts a run and stores it in `view`; its callbacks later replace that view with the
 * preview, or with the options and an error. Leaving the generating view cancels its run, so
 * Cancel needs no more than a change of view.
 */
import { useEffect, useId, useState } from 'react';
import type { ExportedFile, ExportInput } from '#page/export/contract';
import { Button } from '#page/ui/controls/Button';
import { Slider } from '#page/ui/controls/Slider';
import { Spinner } from '#page/ui/Loader';
import { Notice } from '#page/ui/notices';
import { Dialog, Modal } from '#page/ui/overlays/Dialog';
import { useTranslation } from '#page/ui/text/translation';
import { BackgroundSection } from '../options/BackgroundSection';
import { DialogTitle } from '../options/DialogTitle';
import { EndingTextField, SlideImitation } from '../options/fields';
import { SlideSwitches, useSlideSwitches } from '../options/SlideSwitches';
import { useEndingText } from '../options/stored-choices';
import { useBackground } from '../options/use-background';
import { DEFAULT_SECONDS_PER_STEP } from '../step-slides';
import type { GifOptions } from './generate';
import { type GifRun, startGifRun } from './gif-run';
import { GifPreview } from './GifPreview';

/**
 * Each view carries its own data: a run exists only while generating, a file only in the preview.
 * An error shows above the options and is gone with the next submit.
 */
type View =
  | { readonly name: 'options'; readonly error?: string }
  | { readonly name: 'generating'; readonly run: GifRun }
  | { readonly name: 'preview'; readonly file: ExportedFile };

interface GifExportProps {
  /** Every run of the dialog exports this guide, which may be a translated copy. */
  readonly input: ExportInput;
  /**
   * Has to take the dialog off the page, as closing changes no state in here.
   */
  onClose(): void;
}

/** Asks for the options of a GIF, generates it, and previews it. */
export function GifExportModal({ input, onClose }: GifExportProps) {
  const { t } = useTranslation();
  const background = useBackground(input.layoutSettings, { storesPicture: false });
  const switches = useSlideSwitches();
  const [endingText, setEndingText] = useEndingText();
  // This and the choices above live outside `view`, so they are still there when a cancelled or
  // failed run returns to the options.
  const [durationPerStep, setDuration] = useState(DEFAULT_SECONDS_PER_STEP);
  const [view, setView] = useState<View>({ name: 'options' });
  // A run ends with its view, whether by Cancel or because the dialog goes away.
  useEffect(() => (view.name === 'generating' ? () => view.run.cancel() : undefined), [view]);

  // The background is the only part that has to be waited for. It is spread last, so its values
  // would win over others of the same name.
  async function collectOptions(): Promise<GifOptions> {
    return { durationPerStep, endingText, ...switches.values, ...(await background.resolve()) };
  }
  function handleSubmit() {
    // The options are passed as a promise, not awaited here, so the generating view shows at once
    // while the background is still being resolved.
    const run = startGifRun(input, collectOptions(), {
      onFinished: (file) => setView({ name: 'preview', file }),
      onFailed: (error) => setView({ name: 'options', error }),
    });
    setView({ name: 'generating', run });
  }
  function handleContinueInBackground(run: GifRun) {
    // This has to come before `onClose`: when the dialog goes away, the effect's cleanup calls
    // `cancel` on this run too, which must no longer stop it.
    run.continueInBackground();
    onClose();
  }

  // Cancel only sets the view. React then runs the cleanup of the effect above, which stops the
  // run.
  if (view.name === 'generating') {
    return (
      <Generating
        onContinueInBackground={() => handleContinueInBackground(view.run)}
        onCancel={() => setView({ name: 'options' })}
      />
    );
  }
  const title = (
    <DialogTitle
      icon="gif"
      title={t('gifExport.title')}
      subtitle={t('videoOriginalExport.subtitle')}
    />
  );
  if (view.name === 'preview')
    return <GifPreview title={title} file={view.file} onClose={onClose} />;
  // A click on the backdrop is ignored, while Escape closes the dialog. The submit button has no
  // click handler: it goes through `onSubmit` of the dialog.
  return (
    <Dialog
      className="max-w-[60rem]"
      title={title}
      onClose={(by) => by !== 'backdrop' && onClose()}
      onSubmit={handleSubmit}
      actions={
        <>
          <Button onClick={onClose}>{t('common.cancel')}</Button>
          <Button type="submit" kind="primary" icon="gif">
            {t('gifExport.submit')}
          </Button>
        </>
      }
    >
      <div className="grid grid-cols-[minmax(0,11fr)_minmax(0,9fr)] items-start gap-8">
        <div className="grid gap-4">
          <BackgroundSection background={background} logo={input.logo} pictureReplacesControls>
            <SlideImitation primaryColor={input.primaryColor} {...switches.values} />
          </BackgroundSection>
          <SlideSwitches {...switches} />
        </div>
        <div className="grid grid-cols-1 gap-4">
          {view.error && <Notice tone="danger">{view.error}</Notice>}
          <Slider
            label={t('gifExport.durationLabel')}
            min={1}
            max={15}
            value={durationPerStep}
            shown={`${durationPerStep}s`}
            onChange={setDuration}
          />
          <hr />
          <EndingTextField value={endingText} onChange={setEndingText} />
        </div>
      </div>
    </Dialog>
  );
}

/** Only its two buttons close it. */
function Generating(props: { onContinueInBackground(): void; onCancel(): void }) {
  const { t } = useTranslation();
  // Names the modal by its heading for screen readers. A generated id cannot clash with another
  // one on the page.
  const titleId = useId();
  return (
    <Modal
      aria-labelledby={titleId}
      className="grid max-w-sm justify-items-center gap-4 p-8 text-center"
    >
      <Spinner />
      <h2 id={titleId} className="text-lg font-semibold">
        {t('gifExport.generating')}
      </h2>
      <Button className="mt-2 w-full" onClick={props.onContinueInBackground}>
        {t('gifExport.continueInBackground')}
      </Button>
      <button type="button" className="link text-sm" onClick={props.onCancel}>
        {t('common.cancel')}
      </button>
    </Modal>
  );
}
