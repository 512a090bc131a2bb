/*
 * Pins the rating at lengths on both sides of each threshold.
 */
import { expect, test } from 'vitest';
import { isPasswordTooShort, passwordStrength } from './password';

test('a password is accepted from 6 characters on, strong from 10, and fills the meter at 12', () => {
  const rated = [5, 6, 9, 10, 12, 20].map((length) => {
    const password = 'x'.repeat(length);
    const { level, percent } = passwordStrength(password);
    return [isPasswordTooShort(password), level, Math.round(percent)];
  });
  // Shares are rounded because 5 of 12 characters is 41.67 percent; 20 characters would exceed 100
  // without the cap.
  expect(rated).toEqual([
    [true, 'weak', 42],
    [false, 'medium', 50],
    [false, 'medium', 75],
    [false, 'strong', 83],
    [false, 'strong', 100],
    [false, 'strong', 100],
  ]);
});
