/*
 * Lets the user choose a generated design or an uploaded image as background, and set its colour
 * and opacity. The choice belongs to the parent, which gets it through callbacks; while a design
 * is set, it takes precedence here over an image. Local state holds the upload, and the colour and
 * opacity that apply without a design. The opacity slider therefore has two paths: with a design
 * it stores a new figure, and without one it asks the upload for a newly faded picture.
 */
import { useId, useState, useTransition } from 'react';
import type { BackgroundTemplateConfig } from '#model/account/layout';
import { Button } from '#page/ui/controls/Button';
import { FileChooser } from '#page/ui/controls/FileChooser';
import { Slider } from '#page/ui/controls/Slider';
import { Icon } from '#page/ui/Icon';
import { showAlert } from '#page/ui/overlays/modals';
import { ColorPalettePicker } from '#page/ui/pickers/ColorPalettePicker';
import { LoadingSpinnerIcon } from '#page/ui/pictures';
import { useTranslation } from '#page/ui/text/translation';
import { BackgroundUpload } from './background-upload';
import { BackgroundCanvas } from './BackgroundCanvas';
import { backgroundTemplates } from './templates';

const FALLBACK_COLOR = '#4F46E5';
const DESIGN_OPACITY = 40;
const FULL_OPACITY = 100;
/**
 * The same proportions as in `TILE`, so that the canvas is not distorted when it fills the tile.
 */
const THUMBNAIL_SIZE = { width: 160, height: 226 };
const TILE =
  'relative aspect-[160/226] overflow-hidden rounded-md border ring-primary ring-offset-surface hover:border-control aria-pressed:ring-2 aria-pressed:ring-offset-2';

/** One action can call two callbacks in a row, so apply each to the latest state. */
interface BackgroundTemplatePickerProps {
  /** A data URL. */
  readonly image: string | null;
  readonly templateConfig: BackgroundTemplateConfig | null | undefined;
  /** The colour of the designs until one is stored. */
  readonly primaryColor: string;
  /** Called with an upload or its faded copy, shrunk to fit a template; possibly after unmounting. */
  onSelectImage(dataUrl: string): void;
  onSelectTemplate(config: BackgroundTemplateConfig | null): void;
  onRemoveImage(): void;
}

/** Chooses a generated background or an image. Give it a new `key` for another page or template. */
export function BackgroundTemplatePicker(props: BackgroundTemplatePickerProps) {
  const { image, templateConfig, primaryColor } = props;
  const { onSelectImage, onSelectTemplate, onRemoveImage } = props;
  const { t } = useTranslation();
  const colorId = useId();
  // The initializer runs once for a mounted picker, so the upload outlasts renders and can be
  // faded again from the slider.
  const [upload] = useState(() => new BackgroundUpload());
  // Without a design these two are stored nowhere. The colour holds until the primary colour changes.
  const [picked, setPicked] = useState({ color: primaryColor, primaryColor });
  // Shrinking a photograph takes seconds.
  const [isUploading, startUpload] = useTransition();
  const [lastOpacity, setLastOpacity] = useState(DESIGN_OPACITY);
  // Compared while rendering, so no effect has to reset it: a red picked while the primary colour
  // was blue gives way as soon as that turns green.
  const pickedColor = picked.primaryColor === primaryColor ? picked.color : primaryColor;
  // An empty colour falls through to the next one, just as a missing one does.
  const color = templateConfig?.color || pickedColor || FALLBACK_COLOR;
  // A stored opacity of 0 counts as missing too and shows as 40. The slider itself goes no lower
  // than 10.
  const opacity = templateConfig ? templateConfig.opacity || DESIGN_OPACITY : lastOpacity;
  const customImage = templateConfig ? null : image;

  // The design takes over the colour that is shown, but starts at an opacity of 40, even when it
  // was chosen already.
  function chooseDesign(templateId: number) {
    upload.clear();
    // The config holds the colour from now on. `color` below is still the one of this render, so
    // this reset does not change it.
    setPicked({ color: primaryColor, primaryColor });
    onSelectTemplate({ templateId, color, opacity: DESIGN_OPACITY });
    onRemoveImage();
  }
  function changeColor(next: string) {
    // Passes the opacity as shown, so that a config without one gets the 40 that the slider
    // displays.
    if (templateConfig) onSelectTemplate({ ...templateConfig, color: next, opacity });
    else setPicked({ color: next, primaryColor });
  }
  async function changeOpacity(next: number) {
    if (templateConfig) return onSelectTemplate({ ...templateConfig, color, opacity: next });
    // Set before the wait, so that the slider follows the hand while the picture is being made.
    setLastOpacity(next);
    const baked = await upload.bake(next);
    // With no baked picture the parent hears nothing, and only the slider's position is kept.
    if (baked) onSelectImage(baked);
  }
  // Handles its own errors, because React would pass one that escaped from the transition to an
  // error boundary.
  async function uploadImage(file: File) {
    try {
      const uploaded = await upload.load(file);
      // Without a result, the present design or image stays as it is.
      if (!uploaded) return;
      setLastOpacity(FULL_OPACITY);
      // Comes only after loading has succeeded, so a file that cannot be read does not cost the
      // user the present design.
      onSelectTemplate(null);
      onSelectImage(uploaded);
    } catch (error) {
      console.warn('The background could not be read:', error);
      showAlert(t('settings.layout.templates.errorImage'));
    }
  }
  // Clears both kinds, because an image can still be set beneath a design, where the tile does not
  // show it.
  function remove() {
    upload.clear();
    setLastOpacity(FULL_OPACITY);
    onRemoveImage();
    onSelectTemplate(null);
  }

  return (
    <div className="grid gap-4">
      <div className="grid grid-cols-[auto_1fr] items-center gap-6">
        <div className="flex items-center gap-2 text-sm font-semibold">
          <label htmlFor={colorId}>{t('videoExport.gradientColor')}</label>
          <ColorPalettePicker id={colorId} value={color} onChange={changeColor} />
        </div>
        <Slider
          label={t('settings.layout.opacity')}
          min={10}
          max={FULL_OPACITY}
          step={5}
          value={opacity}
          shown={`${opacity}%`}
          onChange={(next) => void changeOpacity(next)}
        />
      </div>
      <div className="grid grid-cols-4 gap-2">
        {backgroundTemplates.map(({ id, label }) => (
          <button
            key={id}
            type="button"
            aria-pressed={id === templateConfig?.templateId}
            className={TILE}
            onClick={() => chooseDesign(id)}
          >
            <BackgroundCanvas
              {...THUMBNAIL_SIZE}
              templateId={id}
              color={color}
              opacity={opacity}
              className="size-full"
            />
            <span className="absolute inset-x-0 bottom-0 truncate bg-black/55 px-1 text-xs text-white">
              {t(label)}
            </span>
          </button>
        ))}
        <FileChooser
          accept="image/png, image/jpeg"
          onChoose={(file) => startUpload(() => uploadImage(file))}
        >
          {(open) => <UploadTile image={customImage} isBusy={isUploading} onClick={open} />}
        </FileChooser>
      </div>
      {(image || templateConfig) && (
        <Button small kind="quiet" icon="delete" className="justify-self-start" onClick={remove}>
          {t('videoExport.removeBackground')}
        </Button>
      )}
    </div>
  );
}

interface UploadTileProps {
  /**
   * Null while a design is chosen, so the tile then looks empty and is not pressed.
   */
  readonly image: string | null;
  readonly isBusy: boolean;
  onClick(): void;
}

function UploadTile({ image, isBusy, onClick }: UploadTileProps) {
  const { t } = useTranslation();
  // Also the button's title: once an image fills the tile, the visible text is gone and the image
  // has an empty `alt`, so the title is what names it.
  const label = t('videoExport.bgImage');
  return (
    <button
      type="button"
      title={label}
      aria-pressed={Boolean(image)}
      aria-busy={isBusy}
      className={`${TILE} ${image ? '' : 'border-dashed border-control'}`}
      onClick={onClick}
    >
      {image ? (
        <img src={image} alt="" className="absolute inset-0 size-full object-cover" />
      ) : (
        <span className="grid justify-items-center gap-1 p-1 text-xs text-muted">
          <Icon name="add_photo_alternate" />
          {label}
        </span>
      )}
      {isBusy && (
        <span className="absolute inset-0 grid place-items-center bg-black/55 text-xl text-white">
          <LoadingSpinnerIcon className="text-white" title="" />
        </span>
      )}
    </button>
  );
}
