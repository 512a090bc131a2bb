import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { RichText } from './Html';
import '../theme.css';

test('rich text cannot overlap its surroundings', async () => {
  const trap = '<a href="https://example.org" style="padding: 500px; margin: -100px">a</a>';
  const screen = await render(
    <>
      <input aria-label="Before" />
      <RichText text={trap} />
    </>,
  );
  await userEvent.click(screen.getByLabelText('Before'), { timeout: 2000 });
  expect(document.activeElement?.tagName).toBe('INPUT');
});
