/** Reads a list of texts aloud, one after another. It runs in the reader's browser. */

/** Some browsers drop an utterance that follows a cancel at once. */
const START_DELAY_MS = 50;
const GAP_MS = 750;
const IDLE = -1;

export interface SpeechEntry {
  /** The card to highlight; null if the page shows none for this entry. */
  readonly id: string | null;
  readonly text: string;
}

export interface SpeechList {
  readonly language: string;
  readonly entries: readonly SpeechEntry[];
}

export class SpeechPlayer {
  index = IDLE;
  isPaused = false;
  private utterance?: SpeechSynthesisUtterance;
  private timer?: ReturnType<typeof setTimeout>;
  /** What fell due during a pause. */
  private postponed?: () => void;

  constructor(
    private readonly speech: SpeechSynthesis,
    private readonly list: SpeechList,
    private readonly onChange: () => void,
  ) {}

  get isActive(): boolean {
    return this.index !== IDLE;
  }

  play(): void {
    if (this.list.entries.length > 0 && !this.speech.speaking) this.goTo(0);
  }

  togglePause(): void {
    if (!this.isActive) return this.play();
    this.isPaused = !this.isPaused;
    this.onChange();
    if (this.isPaused) return this.speech.pause();
    this.speech.resume();
    const { postponed } = this;
    this.postponed = undefined;
    postponed?.();
  }

  skip(offset: 1 | -1): void {
    if (this.isActive && this.list.entries[this.index + offset]) this.goTo(this.index + offset);
  }

  stop(): void {
    this.goTo(IDLE);
  }

  private goTo(index: number): void {
    clearTimeout(this.timer);
    this.postponed = undefined;
    this.utterance = undefined;
    this.speech.cancel();
    // Cancelling leaves the browser paused, and it would hold back the next utterance.
    if (this.isPaused) this.speech.resume();
    this.isPaused = false;

    const entry = this.list.entries[index];
    this.index = entry ? index : IDLE;
    this.onChange();
    if (entry) this.after(START_DELAY_MS, () => this.speak(entry));
  }

  private speak({ text }: SpeechEntry): void {
    const utterance = new SpeechSynthesisUtterance(text);
    utterance.lang = this.list.language;
    // A cancelled utterance still reports its end or an error, by which time it is no longer the current one.
    utterance.addEventListener('end', () => {
      if (utterance === this.utterance) this.after(GAP_MS, () => this.goTo(this.index + 1));
    });
    utterance.addEventListener('error', () => {
      if (utterance === this.utterance) this.stop();
    });
    this.utterance = utterance;
    this.speech.speak(utterance);
  }

  private after(delayMs: number, action: () => void): void {
    this.timer = setTimeout(() => {
      if (this.isPaused) this.postponed = action;
      else action();
    }, delayMs);
  }
}
