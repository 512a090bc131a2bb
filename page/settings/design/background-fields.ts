/** The fields of `coverPage` that hold the background of each kind of page. */
export const backgroundFields = {
  cover: { image: 'backgroundImage', config: 'backgroundTemplateConfig' },
  content: { image: 'contentBackgroundImage', config: 'contentBackgroundTemplateConfig' },
} as const;
