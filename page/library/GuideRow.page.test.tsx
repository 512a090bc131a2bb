/*
 * Draws one row alone, for a guide whose time cannot be read, and checks that its step count still
 * shows. Formatting an invalid date would throw during the render.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { listItemOf } from '#model/guide/list-item';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { GuideRow } from './GuideRow';

test('a guide whose time cannot be read is listed all the same', async () => {
  const guide = listItemOf(sampleGuide({ createdAt: '' }));
  const dates = new Intl.DateTimeFormat('en');
  const screen = await render(
    <GuideRow guide={guide} steps={2} dates={dates} folder={undefined} />,
  );
  await expect.element(screen.getByText('2 steps')).toBeVisible();
});
