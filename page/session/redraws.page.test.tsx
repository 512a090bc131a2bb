/*
 * Checks that a session update re-renders only the components whose selected part changed. Three
 * readers count their own renders, each subscribed to one part through useSession, and the test
 * compares the counts before and after a theme change.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { createDefaultSettings, type UserDocument } from '#model/account/user';
import { updateSession, useSession, type Session } from './session';

const person: UserDocument = createDefaultSettings(
  { id: 'u', email: 'ann@firm.example', name: 'Ann' },
  { now: new Date(), locale: 'en' },
);

test('a settings change re-renders only the components that read it', async () => {
  const drawn = { theme: 0, layout: 0, templates: 0 };
  function Reader(props: {
    readonly name: keyof typeof drawn;
    readonly part: (session: Session) => unknown;
  }) {
    const value = useSession(props.part);
    drawn[props.name] += 1;
    return <p>{JSON.stringify(value)}</p>;
  }
  updateSession({ user: { uid: 'u', email: person.email }, userDocument: person });
  const screen = await render(
    <>
      <Reader name="theme" part={({ userSettings }) => userSettings.theme} />
      <Reader name="layout" part={({ userSettings }) => userSettings.layoutSettings} />
      <Reader name="templates" part={({ templates }) => templates} />
    </>,
  );
  const before = { ...drawn };
  // The clone gives every part a new reference, so the layout reader stays still only because
  // updateSession puts back the old reference for equal values.
  updateSession({ userDocument: { ...structuredClone(person), theme: 'dark' } });
  await expect.element(screen.getByText('"dark"')).toBeVisible();
  expect(drawn).toEqual({ ...before, theme: before.theme + 1 });
});
