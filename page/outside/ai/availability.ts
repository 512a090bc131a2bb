/** Which AI service is in use, and the error for what it cannot do. */
import { NOT_IMPLEMENTED, proxyErrorMessage } from '#model/ai/protocol';
import { messageOf } from '#model/errors';
import { currentTranslation } from '#page/ui/text/translation';
import { pageConfiguration } from '../configuration';

/** The operation needs an AI service and none is set up. The message is meant for the user. */
class AiUnavailableError extends Error {
  override readonly name = 'AiUnavailableError';

  constructor(options?: ErrorOptions) {
    super(currentTranslation().t('aiService.unavailable'), options);
  }
}

export function isAiUnavailable(error: unknown): error is AiUnavailableError {
  return error instanceof AiUnavailableError;
}

/** Turns a relayed 501 into an `AiUnavailableError`, and returns any other error as it is. */
export function toAiError(error: unknown): unknown {
  const isDeclined = messageOf(error).includes(proxyErrorMessage(NOT_IMPLEMENTED, ''));
  return isDeclined ? new AiUnavailableError({ cause: error }) : error;
}

/** The embedded service reads labels from the pixels: send it frames at full size. It cannot transcribe. */
export function usesEmbeddedAiService(): boolean {
  return pageConfiguration().aiService?.isEmbedded ?? false;
}
