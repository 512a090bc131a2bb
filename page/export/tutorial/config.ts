/** What the tutorial's settings dialog asks for. */
export interface TutorialConfig {
  readonly defaultTheme: 'light' | 'dark';
  /** Empty: the page's own text. */
  readonly completionMessage: string;
  /** Whether the completion screen offers a link. It also needs a text. */
  readonly ctaEnabled: boolean;
  readonly ctaText: string;
  readonly ctaUrl: string;
}
