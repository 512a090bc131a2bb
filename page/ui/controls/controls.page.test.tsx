/*
 * Drives the controls in a real browser by key presses and compares what their callbacks report.
 * One list collects the reports in order, so a skipped control, a wrong value or a changed tab
 * order fails the test.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { CaptureCountdownOverlay } from '../overlays/CaptureCountdownOverlay';
import { Popup, usePopup } from '../overlays/Popup';
import { Button } from './Button';
import { Checkbox, Segment, ToggleSwitch } from './choices';
import { Field, SearchInput, Select, TextArea, TextInput } from './Field';
import { Slider } from './Slider';
import '../theme.css';

/**
 * A popup with one action, to test that the keyboard gets into a layer and back to its button.
 */
function Filter({ onApply }: { onApply(): void }) {
  const popup = usePopup();
  return (
    <>
      <Button {...popup.button}>Filter</Button>
      {popup.open && (
        <Popup {...popup.panel}>
          <Button onClick={onApply}>Apply</Button>
        </Popup>
      )}
    </>
  );
}

test('every control works by keyboard alone', async () => {
  const heard: unknown[] = [];
  const hear = (value: unknown) => void heard.push(value);
  // The values are constants, so each report starts from what is written here: the slider goes
  // from 8 to 9. The order of the controls is the tab order the keys below count on.
  const screen = await render(
    <>
      <Button onClick={() => hear('pressed')}>Save</Button>
      <Button busy>Saving</Button>
      <Field label="Name" error="Too short">
        <TextInput value="" onChange={hear} />
      </Field>
      <TextArea aria-label="Notes" value="" onChange={hear} />
      <SearchInput placeholder="Search" value="" onChange={hear} />
      <Select aria-label="Sort" value="title" onChange={hear}>
        <option>title</option>
        <option>date</option>
      </Select>
      <Slider label="Width" min={1} max={50} value={8} onChange={hear} />
      <Checkbox checked={false} onChange={hear}>
        Subtitles
      </Checkbox>
      <ToggleSwitch title="Shadow" checked onChange={hear} />
      <Segment
        label="View"
        value="list"
        onChange={hear}
        choices={[
          { value: 'list', label: 'List' },
          { value: 'cards', label: 'Cards', icon: 'grid_view' },
        ]}
      />
      <Filter onApply={() => hear('applied')} />
    </>,
  );
  // One Tab leads from Save to the name field, so the busy button must be passed over. In the
  // select, typing d picks "date".
  await userEvent.keyboard('{Tab}{Enter}{Tab}a{Tab}b{Tab}c{Tab}d{Tab}{ArrowRight}');
  // `splice(0)` also empties the list, so the next check sees later reports only.
  expect(heard.splice(0)).toEqual(['pressed', 'a', 'b', 'c', 'date', 9]);
  // Spaces turn the checkbox on and the switch off. Two Tabs pass "List" to reach "Cards". The
  // first Enter opens the popup, and the second presses Apply without a Tab, so the popup must
  // have taken the focus.
  await userEvent.keyboard('{Tab} {Tab} {Tab}{Tab} {Tab}{Enter}{Enter}{Escape}');
  expect(heard).toEqual([true, false, 'cards', 'applied']);
  // Escape has closed the popup, and the focus must be back on what opened it.
  expect(document.activeElement?.textContent).toBe('Filter');
  const name = screen.getByRole('textbox', { name: 'Name' });
  await expect.element(name).toHaveAccessibleDescription('Too short');
  await expect.element(name).toBeInvalid();
});

test('a capture can be cancelled by keyboard', async () => {
  const heard: string[] = [];
  await render(<CaptureCountdownOverlay countdown={3} onCancel={() => heard.push('cancelled')} />);
  // Escape must not cancel, while Enter must do so without a Tab or click before it: the overlay
  // has to take the focus by itself.
  await userEvent.keyboard('{Escape}');
  expect(heard).toEqual([]);
  await userEvent.keyboard('{Enter}');
  expect(heard).toEqual(['cancelled']);
});
