/** The script of the exported page: the zoom view and reading aloud. */
import { find, onClick, readPageData, speechOfBrowser } from '../../web/dom';
import { type SpeechList, SpeechPlayer } from './speech-player';

/**
 * All pictures share one zoom view, which a click fills with the picture's source, alternative
 * text and marker position.
 */
function setUpZoom(): void {
  const zoom = find('#zoom');
  const zoomedMarker = find('.click-ripple', zoom);
  const images = document.querySelectorAll<HTMLImageElement>('.image-wrapper-for-centering img');
  for (const image of images) {
    image.addEventListener('click', () => {
      // The marker that `screenshot` in `body.ts` puts after the image, or null if the step has no
      // click point.
      const marker = image.nextElementSibling;
      Object.assign(find('img', zoom), { src: image.src, alt: image.alt });
      zoomedMarker.style.cssText = marker?.getAttribute('style') ?? '';
      // Without this, a picture that has no marker would show one left from the picture zoomed
      // before.
      zoomedMarker.hidden = !marker;
      zoom.hidden = false;
    });
  }
  onClick('#zoom', () => (zoom.hidden = true));
  addEventListener('keydown', ({ key }) => {
    if (key === 'Escape') zoom.hidden = true;
  });
}

function setUpSpeech(speech: SpeechSynthesis): void {
  const list = readPageData<SpeechList>();
  const bar = find('#speech-bar');
  // The callback uses `player` before its declaration is complete. That works because the
  // constructor does not call it; a call from there would throw.
  const player = new SpeechPlayer(speech, list, () => {
    const { index, isActive, isPaused } = player;
    bar.classList.toggle('active', isActive);
    bar.classList.toggle('speaking', isActive && !isPaused);
    // An idle player has index -1, which disables both buttons and, further down, finds no entry,
    // so the highlight is removed.
    find('#previous').toggleAttribute('disabled', index <= 0);
    find('#next').toggleAttribute('disabled', !isActive || index === list.entries.length - 1);
    highlight(list.entries[index]?.id);
  });
  onClick('#play', () => player.play());
  onClick('#play-pause', () => player.togglePause());
  onClick('#previous', () => player.skip(-1));
  onClick('#next', () => player.skip(1));
  onClick('#stop', () => player.stop());
  // The browser's speech can outlast the page that started it.
  addEventListener('pagehide', () => player.stop());
}

function highlight(id: string | null | undefined): void {
  const card = id ? document.getElementById(id) : null;
  const previous = document.querySelector('.playing');
  // The player also reports pauses, during which the card stays the same. Scrolling again would
  // pull the reader back to it.
  if (card === previous) return;
  previous?.classList.remove('playing');
  card?.classList.add('playing');
  // Centring a card that is taller than the window would scroll past its title.
  const block = card && card.offsetHeight > innerHeight ? 'start' : 'center';
  card?.scrollIntoView({ behavior: 'smooth', block });
}

setUpZoom();
const speech = speechOfBrowser();
// Without speech synthesis, the zoom view still works.
if (speech) setUpSpeech(speech);
