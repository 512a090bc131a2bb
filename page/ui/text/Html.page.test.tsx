import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { RichText } from './Html';
import '../theme.css';

test('rich text is copied as it is stored, also from several places at once', async () => {
  document.documentElement.classList.add('dark');
  const first = '<blockquote>a <b>b</b></blockquote>';
  const screen = await render(
    <>
      <RichText text={first} />
      <button>Between</button>
      <RichText text="<p>c</p><p>d</p>" />
    </>,
  );
  const [from, to] = screen.container.querySelectorAll('b, p');
  getSelection()?.setBaseAndExtent(from ?? document, 0, to ?? document, 1);
  const clipboardData = new DataTransfer();
  from?.dispatchEvent(
    new ClipboardEvent('copy', { clipboardData, bubbles: true, cancelable: true }),
  );
  document.documentElement.classList.remove('dark');
  expect(clipboardData.getData('text/html')).toBe('<blockquote><b>b</b></blockquote><p>c</p>');
});

test('rich text cannot overlap its surroundings', async () => {
  const trap = '<a href="https://example.org" style="padding: 500px; margin: -100px">a</a>';
  const screen = await render(
    <>
      <input aria-label="Before" />
      <RichText text={trap} />
    </>,
  );
  await userEvent.click(screen.getByLabelText('Before'), { timeout: 20_000 });
  expect(document.activeElement?.tagName).toBe('INPUT');
});
