/*
 * Presses two copy buttons in turn and counts how many still confirm, with and without a shared
 * group.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { CopyButton } from './CopyButton';

test.each([
  ['without a group, each confirms on its own', undefined, 2],
  ['in a group, only the one pressed last confirms', 'codes', 1],
])('copy buttons: %s', async (_title, group, confirming) => {
  // Resetting the spy drops the calls recorded by the case before.
  const writeText = vi.spyOn(navigator.clipboard, 'writeText').mockReset().mockResolvedValue();
  // The confirmation time of a minute outlasts the test, so only the group can end the first one.
  const screen = await render(
    ['link', 'code'].map((text) => (
      <CopyButton key={text} text={text} group={group} confirmationMs={60_000} />
    )),
  );
  const buttons = screen.getByRole('button');
  await buttons.first().click();
  await buttons.last().click();
  await expect.element(buttons.last()).toHaveTextContent('Copied!');
  expect(screen.getByText('Copied!').elements()).toHaveLength(confirming);
  expect(writeText.mock.calls).toEqual([['link'], ['code']]);
});
