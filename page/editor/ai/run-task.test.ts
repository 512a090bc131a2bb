import { expect, test, vi } from 'vitest';

vi.mock('#page/ui/text/sanitize', () => ({}));

import en from '#locales/en.json';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { setError } from '#page/hub/messages';
import { changeHub, currentHub } from '#page/hub/store';
import { showAiError } from './run-task';

test('a request to the AI that the network ended names the network', () => {
  const cause = new Error('net::ERR_CONNECTION_REFUSED');
  showAiError('aiService.stepsFailed', new Error('Failed to generate steps.', { cause }));
  expect(currentHub().topErrors[0]?.message).toContain(en.connection.noAnswer);
});

test('an error of the AI goes when its guide closes; others stay', () => {
  changeHub({ currentGuide: sampleGuide(), topErrors: [] });
  setError('Not saved.');
  showAiError('aiService.stepsFailed', new Error('No answer'));
  changeHub({ currentGuide: sampleGuide({ title: 'Edited' }) });
  expect(currentHub().topErrors).toHaveLength(2);
  changeHub({ currentGuide: undefined });
  expect(currentHub().topErrors).toMatchObject([{ message: 'Not saved.' }]);
});
