import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { changeHub, initialHub, useHub } from '#page/hub/store';
import { ignoreClicksForLastScreen } from './double-clicks';

afterEach(() => changeHub(initialHub));

test.each([
  ['a click that changes the view', 'viewer', 1],
  ['a click that stays in the view', 'library', 2],
] as const)('double-clicking: %s', async (_name, next, presses) => {
  const onPress = vi.fn(() => changeHub({ view: next }));
  function Screen() {
    const view = useHub((hub) => hub.view);
    return (
      <button key={view} type="button" onClick={onPress}>
        Press
      </button>
    );
  }
  changeHub({ view: 'library' });
  const stop = ignoreClicksForLastScreen();
  const screen = await render(<Screen />);
  const button = screen.getByRole('button');
  await userEvent.dblClick(button);
  expect(onPress).toHaveBeenCalledTimes(presses);
  await userEvent.click(button);
  expect(onPress).toHaveBeenCalledTimes(presses + 1);
  stop();
});
