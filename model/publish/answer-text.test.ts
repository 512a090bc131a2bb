import { expect, test } from 'vitest';
import { answerText } from './answer-text';

test.each([
  ['Payload too large\n', 'Payload too large'],
  ['<!DOCTYPE html><head><title lang="en">\nNot found </title><style>a{}</style>', 'Not found'],
  ['<p>'.repeat(1000), '<p>'.repeat(166) + '<p'],
])('%.30s', (body, shown) => {
  expect(answerText(body)).toBe(shown);
});
