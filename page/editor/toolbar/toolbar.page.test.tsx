import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { changeHub } from '#page/hub/store';
import { setLanguage } from '#page/ui/text/translation';
import { renderEditor } from '../testing/render-editor';

test.each([
  { isHeaderVisible: true, selectedStepIds: [] },
  { isHeaderVisible: false, selectedStepIds: [] },
  { isHeaderVisible: false, selectedStepIds: ['A'] },
])(
  'the toolbar fits into one row of the smallest window at 130 %: $isHeaderVisible, $selectedStepIds',
  async (state) => {
    // 855 px, less the room for two scrollbars.
    await page.viewport(825, 684);
    const screen = await renderEditor({ language: 'es-ES' });
    changeHub(state);
    setLanguage('eu');
    const first = screen.getByRole('button', { name: 'Gehitu Pausoak' });
    await expect.element(first).toBeVisible();
    const middleOf = (element: Element) => {
      const { top, height } = element.getBoundingClientRect();
      return top + height / 2;
    };
    const last = screen.getByRole('button', { name: 'Unpin header' }).element();
    expect(middleOf(last)).toBeCloseTo(middleOf(first.element()), 0);
  },
);

test('the first selected step moves nothing in the toolbar', async () => {
  await page.viewport(1111, 889);
  const screen = await renderEditor();
  const button = (name: string) => screen.getByRole('button', { name });
  const places = () =>
    ['Add Steps', 'Export', 'Unpin header'].map(
      (name) => button(name).first().element().getBoundingClientRect().x,
    );
  await document.fonts.ready;
  const before = places();
  changeHub({ selectedStepIds: ['A'] });
  await expect.element(button('Actions (1)')).toBeVisible();
  expect(places()).toEqual(before);
});
