import { find } from '../../web/dom';

export interface Slide {
  readonly title: string;
  /** Sanitized HTML. */
  readonly description: string;
  readonly ttsText: string;
  /** A data URL. */
  readonly image: string | null;
  readonly clickPoint: { readonly x: number; readonly y: number } | null;
  /** From 1. */
  readonly number: number;
}

/** Makes a slide's card from the page's template, without the parts that this slide has no use for. */
export function slideCard(slide: Slide, position: string, onContinue: () => void): HTMLElement {
  const { content } = find<HTMLTemplateElement>('#slide-template');
  const card = document.importNode(find('.slide', content), true);
  const remove = (...selectors: string[]) => {
    for (const selector of selectors) find(selector, card).remove();
  };

  if (!slide.image) {
    card.classList.add('text-only');
    remove('.image-area');
  } else {
    showPicture(find('.picture', card), slide.image, slide);
    remove('.text-area .continue');
    if (slide.clickPoint) remove('.continue');
    else remove('.hint', '.spotlight', '.click-indicator');
  }
  for (const control of card.querySelectorAll('button')) {
    control.addEventListener('click', onContinue);
  }
  find('.badge', card).textContent = position;
  find('h2', card).textContent = slide.title;
  find('.rte-content', card).innerHTML = slide.description;
  return card;
}

/** The frame takes the picture's proportions, so that percentages of it are percentages of the picture. */
function showPicture(frame: HTMLElement, src: string, { title, clickPoint }: Slide): void {
  const image = find<HTMLImageElement>('img', frame);
  image.addEventListener('load', () => {
    frame.style.setProperty('--ratio', String(image.naturalWidth / image.naturalHeight));
  });
  image.src = src;
  image.alt = title;
  if (!clickPoint) return;
  frame.style.setProperty('--x', `${(clickPoint.x * 100).toFixed(2)}%`);
  frame.style.setProperty('--y', `${(clickPoint.y * 100).toFixed(2)}%`);
}
