/*
 * Submits small forms in a real browser and checks the messages shown for refused fields. `Form`
 * builds its fields from a record of labels and rules, and `Input` keeps what is typed, so a case
 * needs to state only its rules. The last test passes the value in from outside instead, to change
 * it without any input event.
 */
import { type ComponentProps, useState } from 'react';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import es from '#locales/es.json';
import { languageLoaded, setLanguage } from '../text/translation';
import { Field, TextInput } from './Field';
import '../theme.css';

type Rules = Omit<ComponentProps<typeof TextInput>, 'value' | 'onChange'>;

/**
 * The order of the record is the order on the page, and so decides which refused field comes
 * first.
 */
function Form({ fields, onSubmit }: { fields: Record<string, Rules>; onSubmit(): void }) {
  return (
    <form
      onSubmit={(event) => {
        // Otherwise an accepted form would navigate away from the test page. The browser fires
        // this event only when the fields are valid, so a call of `onSubmit` means acceptance.
        event.preventDefault();
        onSubmit();
      }}
    >
      {Object.entries(fields).map(([label, rules]) => (
        <Input key={label} label={label} {...rules} />
      ))}
      <button>Send</button>
    </form>
  );
}

function Input({ label, ...rules }: Rules & { readonly label: string }) {
  const [value, setValue] = useState('');
  return (
    <Field label={label}>
      <TextInput {...rules} value={value} onChange={setValue} />
    </Field>
  );
}

/**
 * 1.5 is refused because a number field without a step takes whole steps from its minimum. A lone
 * minus counts as malformed as well as missing, and the text about the number must win over the
 * one for a required field.
 */
const cases: readonly [typed: string, rules: Rules, text: string, valid: string][] = [
  ['', { required: true }, es.fields.required, 'a'],
  ['ann', { type: 'email' }, es.fields.email, 'ann@firm.example'],
  ['firm.example', { type: 'url' }, es.importUrl.invalidUrl, 'https://firm.example'],
  ['0', { type: 'number', min: 1, max: 9 }, 'Introduce un número entero del 1 al 9.', '9'],
  ['1.5', { type: 'number', min: 0 }, 'Introduce un número entero no inferior a 0.', '2'],
  [
    '-',
    { type: 'number', min: 1, required: true },
    'Introduce un número entero no inferior a 1.',
    '1',
  ],
];

test.each(cases)('"%s" is refused in the language of the user: %o', async (...values) => {
  const [typed, rules, text, valid] = values;
  setLanguage('es');
  // The expected texts are Spanish, so the language has to be there before the form is rendered.
  await languageLoaded();
  const onSubmit = vi.fn();
  const screen = await render(<Form fields={{ Value: rules }} onSubmit={onSubmit} />);
  const input = screen.getByLabelText('Value');
  await userEvent.click(input);
  if (typed) await userEvent.keyboard(typed);
  // Enter in a field submits the form, which makes the browser check it.
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent(text);
  await expect.element(input).toHaveAccessibleDescription(text);
  await expect.element(input).toBeInvalid();

  // The message must go as soon as the value is right, before the form is sent again.
  await userEvent.fill(input, valid);
  await expect.element(screen.getByRole('alert')).not.toBeInTheDocument();
  await userEvent.keyboard('{Enter}');
  // Exactly once: the refused first attempt must not have got through.
  expect(onSubmit).toHaveBeenCalledOnce();
});

test('several refused fields: each says why, and the first has the focus', async () => {
  setLanguage('en');
  // Note has no rules, so the focus must pass the first field and go to the first refused one. Two
  // alerts remain, for Name and Company.
  const fields = { Note: {}, Name: { required: true }, Company: { required: true } };
  const screen = await render(<Form fields={fields} onSubmit={() => undefined} />);
  await userEvent.click(screen.getByRole('button'));
  await expect.element(screen.getByLabelText('Name')).toHaveFocus();
  expect(screen.getByRole('alert').all()).toHaveLength(2);
});

test('a correct value that was not typed, such as a pasted address, ends the complaint', async () => {
  // Typing changes nothing here, as `onChange` ignores it. Only a new render brings another value.
  const address = (value: string) => (
    <form>
      <Field label="Address">
        <TextInput type="url" value={value} onChange={() => undefined} />
      </Field>
    </form>
  );
  const screen = await render(address('firm.example'));
  // Types no text, it only submits.
  await userEvent.type(screen.getByLabelText('Address'), '{Enter}');
  await expect.element(screen.getByRole('alert')).toBeVisible();
  // Neither input nor blur happens here, so the rendering itself must lead to a new check.
  await screen.rerender(address('https://firm.example'));
  await expect.element(screen.getByRole('alert')).not.toBeInTheDocument();
});
