/*
 * Checks that the parser's error messages point at the token that is wrong.
 */
import { expect, test } from 'vitest';
import { parseRules } from './parse';

const inBlock = (text: string) =>
  `rules_version = '2';\nservice cloud.firestore {\n  match /a/{b} {\n    ${text}\n  }\n}`;

test.each([
  ['an unknown operation', 'allow reed: if true;', '4:11: expected an operation'],
  ['a missing bracket', 'allow read: if (true;', '4:25: expected )'],
  ['a missing operand', 'allow read: if true && ;', '4:28: expected an expression'],
  ['an unknown word', 'permit read;', '4:5: expected match, allow, function or }'],
])('syntax errors report line and column: %s', (_why, text, message) => {
  expect(() => parseRules(inBlock(text), 'x.rules')).toThrow(`x.rules:${message}`);
});
