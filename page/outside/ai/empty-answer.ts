/** An answer that replaces something the user has must not be empty, or it would delete it. */
import { plainText } from '#page/ui/text/plain-text';
import { currentTranslation } from '#page/ui/text/translation';

export function emptyAnswerError(): Error {
  return new Error(currentTranslation().t('aiService.emptyAnswer'));
}

/** Returns the HTML. Throws if it has no text. */
export function requireText<Html extends string>(html: Html): Html {
  if (!plainText(html)) throw emptyAnswerError();
  return html;
}
