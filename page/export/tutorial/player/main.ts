/** The script of the exported tutorial. */
import { find, onClick, readPageData, speechOfBrowser } from '../../web/dom';
import type { TutorialTexts } from '../texts';
import { dropConfetti } from './confetti';
import { type Slide, slideCard } from './slide';

const SPOTLIGHT_INTERVAL_MS = 4000;

interface TutorialData {
  readonly language: string;
  readonly texts: TutorialTexts;
  readonly slides: readonly Slide[];
}

const { language, texts, slides } = readPageData<TutorialData>();
const speech = speechOfBrowser();
let current = 0;
let isSpeechOn = true;
let spotlightTimer: ReturnType<typeof setInterval> | undefined;

function showScreen(id: 'intro' | 'slides' | 'completion'): void {
  leaveSlide();
  for (const screen of document.querySelectorAll<HTMLElement>('.screen')) {
    screen.classList.toggle('shown', screen.id === id);
    // A screen that is fading out must take no further click or key.
    screen.inert = screen.id !== id;
  }
}

function leaveSlide(): void {
  speech?.cancel();
  clearInterval(spotlightTimer);
}

function showSlide(index: number): void {
  const slide = slides[index];
  if (!slide) return;
  leaveSlide();
  current = index;
  const position = `${texts.step} ${slide.number} ${texts.of} ${slides.length}`;
  const card = slideCard(slide, position, goOn);
  find('#stage').replaceChildren(card);
  find('#progress-text').textContent = position;
  find('#progress-fill').style.width = `${((slide.number / slides.length) * 100).toFixed(1)}%`;
  find('#previous').toggleAttribute('disabled', index === 0);

  const spotlight = card.querySelector('.spotlight');
  if (spotlight) {
    spotlightTimer = setInterval(() => spotlight.classList.toggle('on'), SPOTLIGHT_INTERVAL_MS);
  }
  if (speech && isSpeechOn && slide.ttsText) {
    const utterance = new SpeechSynthesisUtterance(slide.ttsText);
    speech.speak(Object.assign(utterance, { lang: language, rate: 1, pitch: 1 }));
  }
}

function goOn(): void {
  if (current < slides.length - 1) return showSlide(current + 1);
  showScreen('completion');
  dropConfetti();
}

onClick('#start', () => {
  // A guide of embedded guides has no slides of its own.
  if (slides.length === 0) return goOn();
  showScreen('slides');
  showSlide(0);
});
onClick('#next', goOn);
onClick('#previous', () => showSlide(current - 1));
onClick('#restart', () => showScreen('intro'));
onClick('#theme', () => document.body.classList.toggle('light'));
onClick('#speech', () => {
  isSpeechOn = !isSpeechOn;
  find('#speech').setAttribute('aria-pressed', String(isSpeechOn));
  if (!isSpeechOn) speech?.cancel();
});
addEventListener('pagehide', leaveSlide);
