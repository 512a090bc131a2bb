/** The background that is chosen in a video or GIF dialog. */
import { useEffect, useState } from 'react';
import type { LayoutSettings } from '#model/account/layout';
import { renderTemplateConfig } from '#page/drawing/backgrounds/render';
import { pictureOf } from '#page/drawing/data-url';
import { decodePicture } from '#page/drawing/decode';
import { SLIDE_SIZE } from '#page/drawing/slides/design';
import { showAlert } from '#page/ui/overlays/modals';
import { currentTranslation } from '#page/ui/text/translation';
import type { SlideBackground } from '../still-slides';
import {
  DEFAULT_OPACITY,
  OPACITY,
  readStoredImage,
  storedColor,
  storedOpacity,
  storedTemplate,
  storeImage,
  useStoredChoice,
} from './stored-choices';

/**
 * Stands in for storedOpacity when nothing is to outlive the dialog: reads give 40 and writes are
 * dropped. It is a module constant because useStoredChoice writes again whenever the identity of
 * its choice changes.
 */
const unstoredOpacity = { get: () => DEFAULT_OPACITY, set: () => false };

export type BackgroundChoice = ReturnType<typeof useBackground>;

/** @param storesPicture whether the user's picture and the opacity outlive the dialog */
export function useBackground(layout: LayoutSettings, { storesPicture = true } = {}) {
  const [color, setColor] = useStoredChoice(storedColor);
  const [template, setTemplate] = useStoredChoice(storedTemplate);
  // The condition picks the argument, not the hook, so the order of hooks stays the same for both
  // kinds of dialog.
  const [opacity, setOpacity] = useStoredChoice(storesPicture ? storedOpacity : unstoredOpacity);
  const [image, setImage] = useState(() => (storesPicture ? readStoredImage() : undefined));
  // Held in state so that the template background is requested once per dialog. The preview and
  // the export then share one promise, and a later change of `layout` is not followed.
  const [pendingTemplateImage] = useState(() => contentBackground(layout));
  const [templateImage, setTemplateImage] = useState<Blob>();
  const [usesTemplateDesign, setUsesTemplateDesign] = useState(pendingTemplateImage !== undefined);
  useEffect(() => void pendingTemplateImage?.then(setTemplateImage), [pendingTemplateImage]);

  // Storing is not awaited. If a second change comes while the first picture is still being
  // encoded, storeImage drops the first result.
  function changeImage(next: Blob | undefined) {
    setImage(next);
    if (storesPicture) void storeImage(next);
  }
  // Decoding is a trial run: the result is closed at once and the file itself is kept. An
  // unreadable file leaves the earlier picture and the template design as they were.
  async function chooseImage(file: File) {
    try {
      (await decodePicture(file)).close();
    } catch (error) {
      console.error('The background image cannot be read:', error);
      return void showAlert(
        currentTranslation().t('settings.layout.templates.errorImage'),
        'error',
      );
    }
    changeImage(file);
    // effectiveImage looks at the template design first, so the new picture would have no effect
    // while this is on.
    setUsesTemplateDesign(false);
  }
  function chooseTemplate(id: number) {
    setTemplate(id);
    // A picture takes precedence over a generated background, so it has to go, from storage too,
    // before the chosen template can show.
    changeImage(undefined);
  }
  /** The opacity applies only to a generated background. At 100 % the slides draw that themselves. */
  async function effectiveImage(): Promise<Blob | undefined> {
    // The order sets the precedence: template design, then the user's picture, then a generated
    // background. With no picture, an opacity of 40 renders an image, while 100 returns undefined.
    if (usesTemplateDesign) return pendingTemplateImage;
    if (image || opacity >= OPACITY.max) return image;
    return renderTemplateConfig({ templateId: template, color, opacity }, SLIDE_SIZE);
  }
  /** What the export gets. */
  async function resolve(): Promise<SlideBackground> {
    const backgroundImage = await effectiveImage();
    return { gradientColor: color, gradientTemplate: template, backgroundImage };
  }
  return {
    color,
    template,
    opacity,
    image,
    /** Whether the export template has a background for its content pages. */
    hasTemplateDesign: pendingTemplateImage !== undefined,
    usesTemplateDesign,
    /** That background, once it has been drawn. */
    templateImage,
    setColor,
    setOpacity,
    setUsesTemplateDesign,
    chooseTemplate,
    chooseImage,
    removeImage: () => changeImage(undefined),
    resolve,
  };
}

/**
 * A ready image wins over a config that would have to be rendered. Undefined means that there is
 * no design, which also sets the starting value of `usesTemplateDesign`.
 */
function contentBackground({ coverPage }: LayoutSettings): Promise<Blob> | undefined {
  const { contentBackgroundImage: image, contentBackgroundTemplateConfig: config } = coverPage;
  if (image) return Promise.resolve(pictureOf(image));
  return config ? renderTemplateConfig(config) : undefined;
}
