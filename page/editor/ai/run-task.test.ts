import { expect, test, vi } from 'vitest';

vi.mock('#page/ui/text/sanitize', () => ({}));

import en from '#locales/en.json';
import { currentHub } from '#page/hub/store';
import { showAiError } from './run-task';

test('a request to the AI that the network ended names the network', () => {
  const cause = new Error('net::ERR_CONNECTION_REFUSED');
  showAiError('aiService.stepsFailed', new Error('Failed to generate steps.', { cause }));
  expect(currentHub().topErrors[0]?.message).toContain(en.connection.noAnswer);
});
