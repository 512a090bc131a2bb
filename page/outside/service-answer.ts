import { tryParseJson } from '#model/json';
import { currentTranslation } from '#page/ui/text/translation';

/** For a successful answer that is not the service's own, such as a network's sign-in page. */
export function unexpectedAnswerError(service: string, options?: ErrorOptions): Error {
  return new Error(currentTranslation().t('common.unexpectedAnswer', service), options);
}

/** Reads the JSON of a successful answer. */
export async function readJson(response: Response, service: string): Promise<unknown> {
  const answer = tryParseJson(await response.text());
  if (answer === undefined) throw unexpectedAnswerError(service);
  return answer;
}
