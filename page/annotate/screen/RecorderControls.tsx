/*
 * Shows the recorder's step number with buttons to delete and to show or hide the frame strip.
 * While the strip is hidden, two arrows take its place for moving between frames. The caller owns
 * the visibility and the current frame; this component only reports what was asked for.
 */
import { IconButton } from '#page/ui/controls/Button';
import { useTranslation } from '#page/ui/text/translation';
import type { RecorderMode } from '../mode';

interface RecorderControlsProps {
  readonly mode: RecorderMode;
  readonly isStripVisible: boolean;
  onToggleStrip(): void;
  /**
   * Takes a zero-based position, while the heading shows it plus one.
   */
  onShowFrame(index: number): void;
  onDelete(): void;
}

/** The left of the top bar in the recording window. */
export function RecorderControls(props: RecorderControlsProps) {
  const { mode, isStripVisible, onToggleStrip, onShowFrame, onDelete } = props;
  const { frames, index } = mode;
  const { t } = useTranslation();
  // The arrows stop at the ends, so they never ask for a position outside frames. With three
  // frames, the next arrow is disabled at index 2, under the heading for step 3.
  return (
    <>
      <IconButton
        icon="drag_indicator"
        lang="es"
        title={isStripVisible ? 'Ocultar panel lateral' : 'Mostrar panel lateral'}
        aria-pressed={isStripVisible}
        className="*:rotate-90"
        onClick={onToggleStrip}
      />
      <h2 className="mx-1 cursor-move rounded-md bg-subtle px-3 py-1.5 text-sm font-semibold whitespace-nowrap">
        {t('common.step')} {index + 1}
      </h2>
      <IconButton
        icon="delete"
        title={t('common.delete')}
        className="hover:text-danger"
        onClick={onDelete}
      />
      {!isStripVisible && (
        <>
          <IconButton
            icon="chevron_left"
            title={t('common.previous')}
            disabled={index === 0}
            onClick={() => onShowFrame(index - 1)}
          />
          <IconButton
            icon="chevron_right"
            title={t('common.next')}
            disabled={index === frames.length - 1}
            onClick={() => onShowFrame(index + 1)}
          />
        </>
      )}
    </>
  );
}
