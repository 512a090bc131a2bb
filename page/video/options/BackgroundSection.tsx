/*
 * Shows a video's background as a preview and, below it, the controls that change it. These
 * components keep no state: all of them read the one `background` object and call its methods, and
 * the new values come back as props. The preview has two modes. A fixed picture, from the
 * template's design or from the user, is shown as it is and without controls; otherwise
 * `DesignedPicture` draws the chosen template or the user's picture at the chosen opacity, and
 * `BackgroundControls` appears. The caller's children and the logo lie above either one.
 */
import { type ReactNode, useId } from 'react';
import { BackgroundCanvas } from '#page/drawing/backgrounds/BackgroundCanvas';
import { backgroundTemplates } from '#page/drawing/backgrounds/templates';
import { urlOf } from '#page/drawing/blob-url';
import { Button } from '#page/ui/controls/Button';
import { FileChooser } from '#page/ui/controls/FileChooser';
import { Slider } from '#page/ui/controls/Slider';
import { Icon } from '#page/ui/Icon';
import { ColorPalettePicker } from '#page/ui/pickers/ColorPalettePicker';
import { useTranslation } from '#page/ui/text/translation';
import { OPACITY } from './stored-choices';
import type { BackgroundChoice } from './use-background';

/**
 * Both sizes are 16:9, like the `aspect-video` boxes around them, so stretching a canvas to its
 * box does not distort it.
 */
const PREVIEW_SIZE = { width: 640, height: 360 };
const THUMBNAIL_SIZE = { width: 160, height: 90 };
/**
 * Positions against the nearest positioned ancestor, so the box around it must be `relative`, as
 * the preview and `TILE` are.
 */
const FILL = 'absolute inset-0 size-full';
/**
 * The ring follows `aria-pressed`, so the mark that is seen and the state that is announced cannot
 * differ.
 */
const TILE =
  'relative aspect-video overflow-hidden rounded-md border ring-primary ring-offset-raised hover:border-control aria-pressed:ring-2 aria-pressed:ring-offset-2';

/**
 * What the preview's picture and the controls need; the section itself adds more.
 */
interface Props {
  readonly background: BackgroundChoice;
}

interface BackgroundSectionProps extends Props {
  /** A data URL. */
  readonly logo: string | null;
  /** The user's picture is previewed as it is exported and hides the controls, until the template's design drops it. */
  readonly pictureReplacesControls?: boolean;
  /** Lies over the preview, and stands for the video's content. */
  readonly children: ReactNode;
}

/** The preview of a video's background, and the controls that design it. */
export function BackgroundSection(props: BackgroundSectionProps) {
  const { background, logo, pictureReplacesControls = false, children } = props;
  const { t } = useTranslation();
  const { hasTemplateDesign, usesTemplateDesign, templateImage, image } = background;
  // With the template's design in use this holds even if `templateImage` is absent; the preview
  // then has its white ground and the layers above. A user's picture counts only under
  // `pictureReplacesControls`. Without that flag it stays adjustable and goes through
  // `DesignedPicture`.
  const isFixed = usesTemplateDesign || (pictureReplacesControls && image !== undefined);
  // The template's design wins over a picture that the user has chosen.
  const fixedPicture = usesTemplateDesign ? templateImage : image;

  function toggleTemplateDesign() {
    // A picture that stayed would keep `isFixed` true after the template's design is switched off,
    // and the controls would remain hidden.
    if (pictureReplacesControls) background.removeImage();
    background.setUsesTemplateDesign(!usesTemplateDesign);
  }
  return (
    <section className="grid gap-3">
      <div className="flex flex-wrap items-center justify-between gap-2">
        <h3 className="text-sm font-semibold">{t('videoExport.gradientBackground')}</h3>
        {hasTemplateDesign && (
          <Button small onClick={toggleTemplateDesign}>
            {t(
              usesTemplateDesign ? 'videoExport.customizeDesign' : 'videoExport.useTemplateDesign',
            )}
          </Button>
        )}
      </div>
      <div aria-hidden className="relative aspect-video overflow-hidden rounded-lg border bg-white">
        {isFixed && fixedPicture && (
          <img src={urlOf(fixedPicture)} alt="" className={`${FILL} object-cover`} />
        )}
        {!isFixed && <DesignedPicture background={background} />}
        {children}
        {logo && (
          <img src={logo} alt="" className="absolute top-[3.5%] right-[2%] w-[9%] opacity-40" />
        )}
      </div>
      {!isFixed && <BackgroundControls background={background} />}
    </section>
  );
}

/**
 * The user's picture takes precedence over the generated template.
 */
function DesignedPicture({ background }: Props) {
  const { image, template, color, opacity } = background;
  if (image) {
    // CSS counts opacity from 0 to 1, so 40 becomes 0.4, and the white ground of the preview shows
    // through. Without `object-cover` the picture is stretched to the box, not cropped as a fixed
    // one is.
    return <img src={urlOf(image)} alt="" className={FILL} style={{ opacity: opacity / 100 }} />;
  }
  // The canvas gets the opacity as a percentage, not divided by 100.
  const config = { templateId: template, color, opacity };
  return <BackgroundCanvas {...config} {...PREVIEW_SIZE} className={FILL} />;
}

/** The tiles of the generated backgrounds and of the user's picture, the colour and the opacity. */
function BackgroundControls({ background }: Props) {
  const { t } = useTranslation();
  // Ties the label to the colour picker, with an id that stays unique if the section is on the
  // page twice.
  const colorId = useId();
  const { template, color, opacity, image } = background;
  // A template's tile is pressed only while there is no picture, in line with the precedence in
  // `DesignedPicture`. The thumbnails are drawn with the current colour and opacity, so a change
  // of either shows on every template at once.
  return (
    <>
      <div className="grid grid-cols-4 gap-2">
        {backgroundTemplates.map(({ id, label }) => (
          <button
            key={id}
            type="button"
            className={TILE}
            aria-pressed={!image && id === template}
            onClick={() => background.chooseTemplate(id)}
          >
            <BackgroundCanvas
              {...THUMBNAIL_SIZE}
              templateId={id}
              color={color}
              opacity={opacity}
              className={FILL}
            />
            <span className="absolute bottom-0 left-0 max-w-full truncate rounded-tr-sm bg-black/60 px-1 text-xs text-white">
              {t(label)}
            </span>
          </button>
        ))}
        <FileChooser accept="image/*" onChoose={(file) => void background.chooseImage(file)}>
          {(open) => (
            <button
              type="button"
              className={`${TILE} grid content-center justify-items-center text-xs text-muted`}
              title={t('videoExport.bgImage')}
              aria-label={t('videoExport.bgImage')}
              aria-pressed={image !== undefined}
              onClick={open}
            >
              {image ? (
                <img src={urlOf(image)} alt="" className={`${FILL} object-cover`} />
              ) : (
                <>
                  <Icon name="add_photo_alternate" className="text-[20px]" />
                  <span className="max-w-full truncate px-1">{t('videoExport.bgImage')}</span>
                </>
              )}
            </button>
          )}
        </FileChooser>
      </div>
      <div className="grid grid-cols-[auto_1fr] items-center gap-6">
        <div className="flex items-center gap-2 text-sm font-semibold">
          <label htmlFor={colorId}>{t('videoExport.gradientColor')}</label>
          <ColorPalettePicker id={colorId} size="sm" value={color} onChange={background.setColor} />
        </div>
        <Slider
          {...OPACITY}
          label={t('settings.layout.opacity')}
          value={opacity}
          shown={`${opacity}%`}
          onChange={background.setOpacity}
        />
      </div>
    </>
  );
}
