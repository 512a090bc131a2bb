/** The choices that the video and GIF dialogs share through page storage. */
import { useEffect, useState } from 'react';
import { backgroundTemplates } from '#page/drawing/backgrounds/templates';
import { dataUrlOf, pictureOf } from '#page/drawing/data-url';
import { type Preference, preference } from '#page/outside/preference';
import { currentTranslation } from '#page/ui/text/translation';

type StoredChoice<T> = Pick<Preference<T>, 'get' | 'set'>;

export const OPACITY = { min: 10, max: 100, step: 5 } as const;
export const DEFAULT_OPACITY = 40;
/** A larger picture would leave no room in page storage for the other preferences. */
const MAX_STORED_IMAGE_BYTES = 3_000_000;
const RETIRED_TEMPLATE = { id: 4, successor: 3 };

export const storedColor = preference<string>('veldo_gradient_color', '#4F46E5', {
  parse: (stored) =>
    typeof stored === 'string' && /^#[\da-f]{6}$/i.test(stored) ? stored : undefined,
});

export const storedTemplate = preference<number>('veldo_gradient_template', 1, {
  parse: (stored) =>
    stored === RETIRED_TEMPLATE.id
      ? RETIRED_TEMPLATE.successor
      : backgroundTemplates.find((template) => template.id === stored)?.id,
});

export const storedOpacity = preference<number>('veldo_bg_opacity', DEFAULT_OPACITY, {
  parse: (stored) =>
    typeof stored === 'number' && stored >= OPACITY.min && stored <= OPACITY.max
      ? Math.trunc(stored)
      : undefined,
});

export const storedSubtitles = storedSwitch('veldo_include_subtitles');
export const storedStepNumbers = storedSwitch('veldo_include_step_numbers');
const storedImage = preference('veldo_bg_image', '');

/** On until something other than "true" is stored. */
function storedSwitch(key: string): StoredChoice<boolean> {
  const text = preference(key, 'true');
  return { get: () => text.get() === 'true', set: (isOn) => text.set(String(isOn)) };
}

/** State that starts from a preference, and is written to it at once and on every change. */
export function useStoredChoice<T>(choice: StoredChoice<T>) {
  const [value, setValue] = useState(() => choice.get());
  useEffect(() => void choice.set(value), [choice, value]);
  return [value, setValue] as const;
}

/** An empty text is a choice too, and stays empty. */
export function useEndingText() {
  const [choice] = useState(() =>
    preference(
      'veldo_ending_text',
      currentTranslation().t('videoOriginalExport.endingTextDefault'),
    ),
  );
  return useStoredChoice(choice);
}

export function readStoredImage(): Blob | undefined {
  const dataUrl = storedImage.get();
  return dataUrl ? pictureOf(dataUrl) : undefined;
}

let latestImage: Blob | undefined;

/** A picture that is too large is not stored, and the one before it is forgotten all the same. */
export async function storeImage(image: Blob | undefined): Promise<void> {
  latestImage = image;
  storedImage.remove();
  if (!image || image.size > MAX_STORED_IMAGE_BYTES) return;
  const dataUrl = await dataUrlOf(image);
  if (latestImage === image) storedImage.set(dataUrl);
}
