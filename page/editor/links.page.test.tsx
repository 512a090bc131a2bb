/*
 * Renders the editor in a browser with one linked step, and hovers the link to check where the
 * tooltip with its address appears.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { renderEditor, stepNamed } from './testing/render-editor';

test('a link shows its address above it and inside the window, also while it is edited', async () => {
  // About 320 characters without a space, so the tooltip has to break or limit it to stay in the
  // window.
  const address = `https://example.org/${'long/'.repeat(60)}`;
  const description = `<p><a href="${address}">here</a></p>`;
  await renderEditor({ steps: [stepNamed('A', { description })] });
  const link = page.getByRole('link', { name: 'here' });
  const tooltip = page.getByRole('tooltip');
  // The first pass does nothing and tests the text as read, the second one opens the step for
  // editing.
  for (const open of [() => {}, () => page.getByRole('button', { name: 'Edit step' }).click()]) {
    await open();
    await link.hover();
    await expect.element(tooltip).toHaveTextContent(address);
    const { left, right, bottom } = tooltip.element().getBoundingClientRect();
    expect(left).toBeGreaterThan(0);
    expect(right).toBeLessThan(innerWidth);
    expect(bottom).toBeLessThan(link.element().getBoundingClientRect().top);
    // Moves the pointer away, so the second pass must bring up the tooltip anew.
    await page.getByTitle('Edit title').hover();
    await expect.element(tooltip).not.toBeInTheDocument();
  }
});
