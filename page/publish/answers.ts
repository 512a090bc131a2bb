import { membersOf } from '#model/json';
import { unexpectedAnswerError } from '#page/outside/service-answer';
import { currentTranslation } from '#page/ui/text/translation';

/** Reads a text from a service's answer, and throws if it is missing. */
export function requiredText(answer: unknown, name: string, service: string): string {
  const value = membersOf(answer)[name];
  if (typeof value === 'string' && value) return value;
  throw unexpectedAnswerError(service, { cause: new Error(`The answer has no "${name}".`) });
}

/** For an address in the settings that answers with a web page: another site's, or the site's own front page. */
export function wrongAddressError(service: string, address: string): Error {
  return new Error(currentTranslation().t('common.wrongAddress', service, address));
}
