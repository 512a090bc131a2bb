/*
 * Fills the middle of the panel with one of three things: a failure, a hint on what to do while
 * there is no step, or the current step with its picture, badge and navigation. The choice follows
 * from the recorder's state and the frame it has marked as shown. Edits of the description go back
 * to the recorder, whose new state then redraws the field.
 */
import type { ClickFrame } from '#model/capture/records';
import { defaultTitleKey } from '#model/capture/steps';
import { TextInput } from '#page/ui/controls/Field';
import { Icon } from '#page/ui/Icon';
import { Notice } from '#page/ui/notices';
import { useTranslation } from '#page/ui/text/translation';
import { useIsRecording, usePanel, usePanelState, useRecorderState } from './context';
import { FramePreview } from './FramePreview';
import { emptyStateText } from './labels';
import { NavigationBar } from './NavigationBar';

/** The current step, or why there is none. */
export function PreviewArea() {
  const { config } = usePanel();
  const hasFailed = useRecorderState((state) => state.recorderState === 'error');
  const error = useRecorderState((state) => state.error);
  const index = useRecorderState((state) => state.shown);
  // Undefined if nothing is shown, and also if the position lies outside the list. Both lead to
  // the empty state.
  const frame = useRecorderState(({ frames, shown }) =>
    shown === null ? undefined : frames[shown],
  );
  // The field is offered only if neither AI nor a spoken recording is there to describe the steps.
  const isDescribedByHand = config?.noAiDescriptions === true && !config.withAudio;
  // An error in a recording that goes on is a notice above the step, while a failed one replaces
  // the step altogether. The description field has the position as its key, so another step gets a
  // fresh field. The box around the picture is a size container, because the picture takes its
  // size from container units.
  return (
    <main data-preview-area className="mx-2 flex min-h-0 flex-1 flex-col gap-1">
      {error && !hasFailed && (
        <Notice tone="warning" className="gap-2 px-2 py-1 text-xs">
          {error}
        </Notice>
      )}
      {hasFailed && <Failure message={error} />}
      {!hasFailed && !frame && <EmptyState />}
      {!hasFailed && frame && index !== null && (
        <>
          {config?.isTutorialActive && <TutorialHint />}
          {isDescribedByHand && <DescriptionField key={index} index={index} frame={frame} />}
          <div className="relative grid min-h-0 flex-1 place-items-center [container-type:size]">
            <FramePreview frame={frame} />
            <StepBadge number={index + 1} />
            <NavigationBar index={index} />
          </div>
        </>
      )}
    </main>
  );
}

function Failure({ message }: { readonly message: string | null }) {
  const { t } = useTranslation();
  return (
    <div role="alert" className="empty flex-1 content-center-safe gap-1 overflow-auto border-0 p-2">
      <Icon name="error" className="text-[32px] text-danger" />
      <h2 className="font-semibold text-ink">{t('recorder.errorTitle')}</h2>
      <p className="text-xs wrap-anywhere select-text">{message}</p>
    </div>
  );
}

function EmptyState() {
  const { t } = useTranslation();
  const { config } = usePanel();
  const isRecording = useIsRecording();
  const isPaused = useRecorderState((state) => state.isPaused);
  const isShiftHeld = usePanelState((state) => state.isShiftHeld);
  return (
    <div className="empty min-h-0 flex-1 content-center-safe overflow-auto p-2">
      <div className="grid h-14 w-20 place-items-center rounded-sm border border-t-8 border-control">
        <Icon name="ads_click" className="animate-shrink text-[32px] text-primary" />
      </div>
      {/* Room for the longest of its texts, so that nothing moves when it changes. */}
      <p className="min-h-[2lh] max-w-[240px]">
        {emptyStateText(t, { isRecording, isPaused, isShiftHeld })}
      </p>
      {config?.isTutorialActive && <TutorialHint />}
    </div>
  );
}

function TutorialHint() {
  const { t } = useTranslation();
  const isRecording = useIsRecording();
  // Invisible instead of absent, so the hint keeps its space and nothing jumps when the recording
  // starts.
  return (
    <p
      className={`animate-bg-pulse-green rounded-md p-2 text-center text-xs text-ink ${isRecording ? '' : 'invisible'}`}
    >
      {t('recorder.tutorialInstruction')}
    </p>
  );
}

function DescriptionField(props: { readonly index: number; readonly frame: ClickFrame }) {
  const { t } = useTranslation();
  const { recorder } = usePanel();
  const defaultText = t(defaultTitleKey(props.frame));
  // Only a missing description falls back to the default title. An empty one stays empty, or the
  // default would return as soon as the user clears the field.
  const value = props.frame.description ?? defaultText;
  const describe = (description: string) => recorder.updateFrame(props.index, { description });
  // Focus clears a text that equals the default, so typing starts in an empty field. A text of the
  // user's own is left alone.
  return (
    <TextInput
      aria-label={t('recorder.descriptionPlaceholder')}
      placeholder={t('recorder.descriptionPlaceholder')}
      className="min-h-8 flex-none px-2 py-1 text-sm"
      value={value}
      onChange={describe}
      onFocus={() => value === defaultText && describe('')}
    />
  );
}

function StepBadge({ number }: { readonly number: number }) {
  const isHovered = usePanelState((state) => state.isWindowHovered);
  const captureCount = usePanelState((state) => state.captureCount);
  // A new capture changes the key, so React builds the element anew and its bounce plays again.
  // The badge hides under the pointer, just when the navigation bar appears.
  return (
    <output
      key={captureCount}
      className={`animate-badge-bounce absolute right-1.5 bottom-1.5 z-10 grid size-8 place-items-center rounded-full bg-primary font-semibold text-on-primary shadow-md ${isHovered ? 'invisible' : ''}`}
    >
      {number}
    </output>
  );
}
