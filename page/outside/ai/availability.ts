/** Which AI service is in use, and the error for what it cannot do. */
import { NOT_IMPLEMENTED, proxyErrorMessage, WEB_PAGE_ANSWER } from '#model/ai/protocol';
import { messageOf } from '#model/errors';
import { currentTranslation } from '#page/ui/text/translation';
import { pageConfiguration } from '../configuration';

/** The service is not set up as it should be. The message is meant for the user. */
export class AiSetupError extends Error {
  override readonly name: string = 'AiSetupError';
}

/** The operation needs an AI service and none is set up. */
class AiUnavailableError extends AiSetupError {
  override readonly name = 'AiUnavailableError';

  constructor(options?: ErrorOptions) {
    super(currentTranslation().t('aiService.unavailable'), options);
  }
}

export function isAiUnavailable(error: unknown): error is AiUnavailableError {
  return error instanceof AiUnavailableError;
}

/** Returns an `AiSetupError` for what the user or an administrator has to set up, and any other error as it is. */
export function toAiError(error: unknown): unknown {
  const message = messageOf(error);
  if (message.includes(proxyErrorMessage(NOT_IMPLEMENTED, '')))
    return new AiUnavailableError({ cause: error });
  if (message.includes(WEB_PAGE_ANSWER))
    return new AiSetupError(currentTranslation().t('aiService.wrongAddress'), { cause: error });
  return error;
}

/** The embedded service reads labels from the pixels: send it frames at full size. It cannot transcribe. */
export function usesEmbeddedAiService(): boolean {
  return pageConfiguration().aiService?.isEmbedded ?? false;
}
