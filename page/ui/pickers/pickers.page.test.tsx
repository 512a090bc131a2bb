/*
 * Runs the font list and the colour field in a real browser with the theme's styles loaded, since
 * widths, focus and typing limits are part of what is checked.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { ColorPickerInput } from './ColorPickerInput';
import { FontSelect } from './FontSelect';
import '../theme.css';

test('the font list is as wide as its button, marks the value and reports a choice', async () => {
  const onChange = vi.fn();
  const screen = await render(
    <div className="w-44">
      <FontSelect label="Font" value="Arial" fonts={['Arial', 'Georgia']} onChange={onChange} />
    </div>,
  );
  // The button is labelled by the caption and by itself, which joins to "Font Arial".
  await screen.getByRole('button', { name: 'Font Arial' }).click();
  await expect.element(screen.getByRole('menuitemcheckbox', { name: 'Arial' })).toBeChecked();
  // `w-44` is 11rem, or 176 pixels at a root size of 16.
  expect(screen.getByRole('menu').element().getBoundingClientRect().width).toBe(176);
  await screen.getByRole('menuitemcheckbox', { name: 'Georgia' }).click();
  expect(onChange.mock.calls).toEqual([['Georgia']]);
  await expect.element(screen.getByRole('menu')).not.toBeInTheDocument();
});

test('the colour field reports only complete colours, and a swatch closes the palette', async () => {
  const reported: string[] = [];
  // Holds the colour as a real parent does; with a fixed value, the field would fall back to it
  // after a complete colour.
  function Picker() {
    const [color, setColor] = useState('#ef4444');
    function change(next: string) {
      reported.push(next);
      setColor(next);
    }
    return <ColorPickerInput value={color} onChange={change} />;
  }
  const screen = await render(<Picker />);
  await screen.getByTitle('Elegir color').click();
  const field = screen.getByRole('textbox');
  await field.fill('#12345g');
  await field.clear();
  // The first six characters are no complete colour, the seventh completes `#1a2B3c`, and
  // `maxLength` keeps out the final `d`, so typing adds a single report.
  await userEvent.keyboard('#1a2B3cd');
  await expect.element(field).toHaveValue('#1a2B3c');
  await screen.getByTitle('#3b82f6').click();
  await expect.element(field).not.toBeInTheDocument();
  expect(reported).toEqual(['#1a2B3c', '#3b82f6']);
});
