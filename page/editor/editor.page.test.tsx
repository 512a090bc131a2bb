import { beforeEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { pretendOpen } from '#page/guides/testing/open-guide';
import { changeHub, currentHub, initialHub } from '#page/hub/store';
import { setLanguage } from '#page/ui/translation';
import '#page/ui/theme.css';
import { Editor } from './Editor';

const steps = ['one', 'two'].map((id) => ({ id, title: id, description: '' }));

beforeEach(() => {
  setLanguage('en');
  changeHub({ ...initialHub, isFullyAuthenticated: true });
});

test('a comma and leaving the field make tags, and the keyboard goes on where one was taken away', async () => {
  pretendOpen(sampleGuide({ tags: [] }));
  const screen = await render(<Editor />);
  const field = screen.getByRole('textbox', { name: 'Tags' });
  const tags = () => currentHub().currentGuide?.tags;
  await userEvent.type(field, 'fourth floor, beta');
  expect(tags()).toEqual(['fourth floor']);
  await userEvent.tab();
  expect(tags()).toEqual(['fourth floor', 'beta']);
  await userEvent.type(field, 'gone{Escape}{Enter}');
  expect(tags()).toEqual(['fourth floor', 'beta']);

  const cross = (tag: string) => screen.getByRole('button', { name: `Delete: ${tag}` });
  cross('fourth floor').element().focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(cross('beta')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(field).toHaveFocus();
  expect(tags()).toEqual([]);
});

test('a new guide is named first, and no guide loses its name', async () => {
  pretendOpen(sampleGuide({ title: 'Untitled Guide' }));
  const screen = await render(<Editor />);
  const field = screen.getByRole('textbox', { name: 'Edit title' });
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard('Rooms{Enter}');
  await expect.element(field).toHaveValue('Rooms');
  await userEvent.tab();
  for (const language of ['es', 'en'] as const) {
    setLanguage(language);
    await expect.element(screen.getByRole('textbox').first()).not.toHaveFocus();
  }
  await userEvent.clear(field);
  await userEvent.tab();
  await expect.element(field).toHaveValue('Rooms');
});

test('an edit box takes the keyboard and gives it back', async () => {
  pretendOpen(sampleGuide({ steps }));
  const screen = await render(<Editor />);
  const pencil = screen.getByRole('button', { name: 'Edit step' }).nth(1);
  await pencil.click();
  await expect.element(screen.getByRole('textbox', { name: 'Title', exact: true })).toHaveFocus();
  await screen.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(pencil).toHaveFocus();

  await screen.getByRole('button', { name: /description$/ }).click();
  await expect.element(screen.getByRole('textbox', { name: 'Description' })).toHaveFocus();
  await screen.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(screen.getByRole('button', { name: /description$/ })).toHaveFocus();
});

test('a small picture keeps its size, and a tall one fits into the window', async () => {
  const picture = (width: number, height: number) => {
    const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"/>`;
    return new Blob([svg], { type: 'image/svg+xml' });
  };
  pretendOpen(
    sampleGuide({
      steps: steps.map((step, frameIndex) => ({ ...step, frameIndex })),
      renderedFrames: [picture(60, 40), picture(100, 9000)],
    }),
  );
  const screen = await render(<Editor />);
  const pictures = screen.getByRole('img', { name: 'Screenshot for step' });
  const boxOf = (index: number) => pictures.nth(index).element().getBoundingClientRect();
  await expect.poll(() => boxOf(0).width).toBe(60);
  await expect.poll(() => boxOf(1).height).toBeCloseTo(innerHeight * 0.6, 0);
});
